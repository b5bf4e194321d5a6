/*
 * Shows the outbox counts as tiles and lets the user process the queue at once or read the counts
 * again. Processing runs through the save hook, reports how many messages it handled and then
 * refetches the counts. The texts at the bottom are fixed and depend on no data.
 */
import { useQuery } from '@tanstack/react-query'
import { Play, RefreshCw } from 'lucide-react'
import { toFriendlyError } from '#/core/backend/errors'
import { formatUz } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { StatCard } from '#/core/ui/StatCard'
import { notify } from '#/core/ui/toast'
import { COUNT_LABELS, outboxCountsQuery, processQueue } from './outbox'

export function NotificationOverview() {
  const { data: counts, isFetching, refetch } = useQuery(outboxCountsQuery)
  // The count in the toast comes from the backend's answer. The counts are refetched only after a
  // success, and that refetch is not awaited, so the button does not stay busy for it.
  const { save: processNow, isSaving: isProcessing } = useSaveOnce(async () => {
    try {
      notify.success(`Navbat qayta ishlandi: ${await processQueue()} ta`)
      void refetch()
      return { ok: true }
    } catch (error) {
      notify.error(`Xatolik: ${toFriendlyError(error, "noma'lum")}`)
      return { ok: false }
    }
  })

  return (
    <div className="grid gap-3">
      <div className="tiles md:tiles-3">
        {COUNT_LABELS.map((label, position) => {
          // Labels and counts are built from one list, so the position joins them. A missing count
          // and a failed one both show a dash, while a real 0 is shown as 0; that is why the test
          // is for null and not for a falsy value.
          const count = counts?.[position]
          return <StatCard key={label} title={label} value={isFetching ? '…' : count == null ? '—' : formatUz(count)} />
        })}
      </div>
      <Card className="grid gap-3">
        <h3 className="text-base">Tezkor amallar</h3>
        <Button busy={isProcessing} onClick={() => processNow(undefined)}>
          <Play aria-hidden /> Navbatni hozir qayta ishlash
        </Button>
        <Button variant="outline" disabled={isFetching} onClick={() => void refetch()}>
          <RefreshCw aria-hidden /> Yangilash
        </Button>
      </Card>
      <Card className="grid gap-2">
        <h3 className="text-base">Avtomatik ishlash</h3>
        <div className="grid gap-1.5 text-ink-2 text-sm">
          <p>
            • Har <b>1 daqiqada</b> SMS navbati qayta ishlanadi (jo'natilmagan SMS lar yuboriladi).
          </p>
          <p>
            • Har kuni <b>09:00 (Toshkent)</b> da mijoz qarzlari uchun eslatma SMS lar navbatga qo'shiladi.
          </p>
          <p>
            • Bir xil qarz/to'lov uchun bir xil SMS faqat <b>bir marta</b> yuboriladi.
          </p>
          <p>• Internet bo'lmasa SMS navbatda qoladi va keyinroq avtomatik yuboriladi (max 4 marta qayta urinish).</p>
        </div>
      </Card>
    </div>
  )
}
