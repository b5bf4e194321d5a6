import { useQuery } from '@tanstack/react-query'
import { ArrowRight } from 'lucide-react'
import { useNavigate } from 'react-router'
import { toFriendlyError } from '#/core/backend/errors'
import { formatDateDmy } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { Button } from '#/core/ui/Button'
import { Records } from '#/core/ui/Records'
import { ListState } from './ListState'
import { type MissingSalesDay, missingSalesQuery } from './problemQueries'

const groupByBranch = (days: MissingSalesDay[]) => [...groupBy(days, (day) => day.branch_id)].map(([id, days]) => ({ id, days }))

/** Each day leads to the form for its sale. */
export function MissingSales({ title, userId }: { title: string; userId: string }) {
  const navigate = useNavigate()
  const query = useQuery({ ...missingSalesQuery(userId), select: groupByBranch })
  return (
    <Records
      title={title}
      end={<ListState query={query} />}
      query={query}
      empty="Muammo yo‘q"
      failedTitle={toFriendlyError(query.error)}
      card={({ id, days }) => (
        <>
          <h3 className="text-base wrap-anywhere">{days[0]?.branch_nom}</h3>
          <ul className="-mb-2">
            {days.map(({ sana }) => (
              <li key={sana} className="flex items-center justify-between gap-3 border-t first:border-t-0">
                <span className="amount">{formatDateDmy(sana)}</span>
                <Button variant="link" size="small" className="-mr-2" onClick={() => navigate(`/sales?date=${sana}&branch=${id}`)}>
                  Savdo kiritish <ArrowRight aria-hidden />
                </Button>
              </li>
            ))}
          </ul>
        </>
      )}
    />
  )
}
