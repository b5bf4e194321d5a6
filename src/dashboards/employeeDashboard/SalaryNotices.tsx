import { useQuery } from '@tanstack/react-query'
import { BellRing } from 'lucide-react'
import { formatDateTime } from '#/core/days'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { FailedState } from '#/core/ui/FailedState'
import { showSumsIn } from './hiddenSums'
import { salaryNoticesQuery } from './ownQueries'
import { SectionTitle } from './SectionTitle'

/** To be seen here does not make them read: that is for the inbox. */
export function SalaryNotices({ userId, hidden }: { userId: string; hidden: boolean }) {
  const { data: notices, isError, isFetching, refetch } = useQuery(salaryNoticesQuery(userId))
  if (!notices && !isError) return null
  if (notices?.length === 0) return null
  return (
    <section className="grid gap-3">
      <SectionTitle icon={BellRing} tone="gold">
        Oylik xabarnomalar
      </SectionTitle>
      <Card className="overflow-clip p-0">
        {!notices && <FailedState onRetry={() => void refetch()} busy={isFetching} />}
        {notices?.map(({ id, title, message, is_read, created_at, sender }) => (
          <div key={id} className={classes('border-t px-4 py-3 first:border-t-0 wrap-anywhere', !is_read && 'bg-primary-soft')}>
            <div className="flex items-start justify-between gap-3">
              <h3>{showSumsIn(title, hidden)}</h3>
              {!is_read && <Badge className="bg-primary text-white">Yangi</Badge>}
            </div>
            {message && <p className="text-ink-2">{showSumsIn(message, hidden)}</p>}
            <p className="text-ink-3 text-sm">
              {formatDateTime(created_at)}
              {sender && ` · Yubordi: ${sender}`}
            </p>
          </div>
        ))}
      </Card>
    </section>
  )
}
