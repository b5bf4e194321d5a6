import { useQuery } from '@tanstack/react-query'
import { BellRing, RefreshCw } from 'lucide-react'
import { callFunction } from '#/core/backend/callFunction'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { type DayKey, parseYmd } from '#/core/days'
import { hapticTap } from '#/core/haptics'
import { toAmount } from '#/core/money'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { notify, showError } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'

type Counts = { sent: number; queued: number; failed: number }

async function countMessages(today: DayKey): Promise<Counts> {
  const rows = await fetchAllPages(
    (from, to) =>
      backendClient
        .from('notification_outbox')
        .select('status')
        .like('related_type', 'client_debt%')
        .gte('created_at', parseYmd(today).toISOString())
        .order('id')
        .range(from, to),
    { pageSize: 1000 },
  )
  const sent = rows.filter(({ status }) => status === 'sent' || status === 'delivered').length
  const failed = rows.filter(({ status }) => status === 'failed').length
  return { sent, failed, queued: rows.length - sent - failed }
}

/** What became of today's messages to clients, and a button that sends the reminders at once. */
export function DebtSmsStatusCard() {
  const today = useToday()
  const counts = useQuery({ queryKey: ['client-debt-sms', today], queryFn: () => countMessages(today), staleTime: 0 })
  const { save: remind, isSaving: isReminding } = useSaveOnce(async (_: string) => {
    const result = await callFunction<{ summary?: Record<string, unknown> }>('notification-debt-reminders', {})
    if (!result.ok) showError(result.error)
    else {
      const queued = Object.values(result.data?.summary ?? {}).reduce<number>((sum, value) => sum + Math.max(0, toNumber(value)), 0)
      notify.success('Eslatmalar yuborildi', { description: `${queued} ta SMS navbatga qo'yildi` })
      void counts.refetch()
    }
    return result
  })

  const figures = [
    { label: 'Yuborildi', value: counts.data?.sent, color: 'text-success' },
    { label: 'Navbatda', value: counts.data?.queued, color: 'text-warning' },
    { label: 'Xatolik', value: counts.data?.failed, color: 'text-destructive' },
  ]
  return (
    <Card className="grid gap-3">
      <div className="flex items-center justify-between gap-3">
        <h2>Bugungi SMS holati</h2>
        <Button variant="link" size="icon" aria-label="Yangilash" onClick={() => void counts.refetch()} className="-my-3 -mr-2">
          <RefreshCw aria-hidden className={counts.isFetching ? 'animate-spin' : undefined} />
        </Button>
      </div>
      <dl className="grid grid-cols-3 gap-2 text-center">
        {figures.map(({ label, value, color }) => (
          <div key={label} className="flex flex-col-reverse">
            <dt className="text-ink-3 text-sm">{label}</dt>
            <dd className={`font-bold text-xl ${color}`}>{value ?? (counts.isError ? '—' : '…')}</dd>
          </div>
        ))}
      </dl>
      <Button
        busy={isReminding}
        onClick={() => {
          hapticTap()
          void remind(today)
        }}
      >
        <BellRing aria-hidden /> Eslatmalarni hozir yuborish
      </Button>
    </Card>
  )
}

const toNumber = (value: unknown) => (typeof value === 'number' ? toAmount(value) : 0)
