import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Bell, History } from 'lucide-react'
import { useRef, useState } from 'react'
import { type DayKey, formatDateTime } from '#/core/days'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { notify } from '#/core/ui/toast'
import { ResendPastReportsDialog } from './ResendPastReportsDialog'
import { hasActivePhone, RESEND_STATS_KEY, resendDailyReportPush, resendStatsQuery } from './resendReports'

const PAUSE_MS = 5000

type DirectorPushResendCardProps = { branchId: string; day: DayKey }

/** Tells the directors' phones of the shown day once more, or of several past days. */
export function DirectorPushResendCard({ branchId, day }: DirectorPushResendCardProps) {
  const { user } = useAuth()
  const client = useQueryClient()
  const stats = useQuery({ ...resendStatsQuery(branchId, day, user?.id ?? ''), enabled: Boolean(user) })
  const [sending, setSending] = useState<{ report: string; isDone: boolean }>()
  const [isChoosingDays, setIsChoosingDays] = useState(false)
  const pressedAt = useRef(-PAUSE_MS)
  const report = `${branchId} ${day}`
  // Another day has not been sent yet.
  const state = sending?.report !== report ? 'idle' : sending.isDone ? 'done' : 'sending'
  const refreshStats = () => void client.invalidateQueries({ queryKey: RESEND_STATS_KEY })

  async function resend() {
    const now = performance.now()
    if (state === 'sending' || now - pressedAt.current < PAUSE_MS) return
    pressedAt.current = now
    const sent = { report, isDone: true }
    setSending({ report, isDone: false })
    const result = await resendDailyReportPush(branchId, day)
    setSending(result.ok ? sent : undefined)
    if (!result.ok) return notify.error(`Yuborib bo‘lmadi: ${result.error}`)
    refreshStats()
    setTimeout(() => setSending((current) => (current === sent ? undefined : current)), PAUSE_MS)
    if (await hasActivePhone()) notify.success('Bildirishnoma qayta yuborildi')
    else notify.warning('Navbatga qo‘yildi, lekin telefon ulanmagan — yangi Android ilovaga kiring')
  }

  return (
    <Card className="grid gap-3 lg:grid-cols-[1fr_auto] lg:items-center">
      <div>
        <h2>Direktorlarga bildirishnoma</h2>
        <p className="text-ink-3 text-sm">{describeStats(stats)}</p>
      </div>
      <div className="grid gap-2 sm:grid-cols-2">
        <Button variant="outline" size="small" busy={state === 'sending'} onClick={resend}>
          {state !== 'done' && <Bell aria-hidden />}
          {state === 'done' ? 'Yuborildi ✓' : 'Bildirishnomani qayta yuborish'}
        </Button>
        <Button variant="outline" size="small" onClick={() => setIsChoosingDays(true)}>
          <History aria-hidden />
          Eski hisobotlarni yuborish
        </Button>
      </div>
      {isChoosingDays && (
        <ResendPastReportsDialog
          branchId={branchId}
          onClose={() => {
            setIsChoosingDays(false)
            refreshStats()
          }}
        />
      )}
    </Card>
  )
}

function describeStats({ data, isError }: { data?: { count: number; last?: string }; isError: boolean }): string {
  if (!data) return isError ? "Ma'lumot yuklanmadi" : '…'
  if (data.count === 0) return 'Bu kun uchun hali yuborilmagan'
  return `Oxirgi yuborilgan: ${formatDateTime(data.last)}, jami ${data.count} marta`
}
