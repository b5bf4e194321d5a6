import type { UseQueryResult } from '@tanstack/react-query'
import { useState } from 'react'
import { type DayKey, parseYmd } from '#/core/days'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import type { Tone } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { FailedState } from '#/core/ui/FailedState'
import { type MonthDay, MonthGrid } from '#/core/ui/MonthGrid'
import { Notice } from '#/core/ui/Notice'
import { addMonths, currentMonth, type YearMonth } from '#/core/ui/yearMonth'
import { useToday } from '#/core/useToday'
import { type CollectionDay, type CollectionPaymentType, compactCollectionAmount } from './collectionRules'

const LEGEND = [
  { tone: 'success', label: 'Topshirilgan' },
  { tone: 'warning', label: 'Qisman' },
  { tone: 'destructive', label: 'Topshirilmagan' },
] as const

const TONES: Record<string, Tone> = { topshirilgan: 'success', qisman: 'warning', topshirilmagan: 'destructive' }

type CollectionCalendarProps = {
  days: UseQueryResult<CollectionDay[]>
  type: CollectionPaymentType
  month: YearMonth
  onMonthChange: (month: YearMonth) => void
  /** Those that this user may hand over; a tap on any other day shows its details. */
  open: readonly CollectionDay[]
  selected: readonly CollectionDay[]
  onSelect: (days: readonly DayKey[]) => void
}

export function CollectionCalendar({ days, type, month, onMonthChange, open, selected, onSelect }: CollectionCalendarProps) {
  const [shown, setShown] = useState<DayKey>()
  const known = new Map(days.data?.map((day) => [day.sana, day]))
  const shownDay = known.get(shown ?? '')
  const isSelected = (sana: DayKey) => selected.some((day) => day.sana === sana)
  const isOpen = (sana: DayKey) => open.some((day) => day.sana === sana)
  const areAllSelected = selected.length === open.length
  const hasFailed = days.isError && !days.data

  function getDay(sana: DayKey): MonthDay | undefined {
    const day = known.get(sana)
    if (!day) return undefined
    const { holat } = day
    return { text: cellText(day), tone: TONES[holat] ?? 'neutral', state: holat, isChosen: isOpen(sana) ? isSelected(sana) : undefined }
  }

  function tap(sana: DayKey) {
    if (!isOpen(sana)) return setShown(sana)
    const others = selected.map((day) => day.sana).filter((day) => day !== sana)
    onSelect(isSelected(sana) ? others : [...others, sana])
  }

  return (
    <>
      {type === 'ortiqcha_summa' && (
        <Notice title="Ortiqcha summa inkassatsiya qilinmaydi, faqat hisob uchun">
          {days.data && `Oy jami: ${fmtSom(sumMoney(days.data.map(({ kutilgan }) => kutilgan)))}`}
        </Notice>
      )}
      <MonthGrid
        month={month}
        onMonthChange={onMonthChange}
        lastMonth={addMonths(currentMonth(parseYmd(useToday())), 1)}
        getDay={getDay}
        onDayClick={tap}
        legend={LEGEND}
        isLoading={days.isPending}
        failure={
          hasFailed ? <FailedState title="Kalendar yuklanmadi." onRetry={() => void days.refetch()} busy={days.isFetching} /> : undefined
        }
      />
      {!hasFailed && <p className="-mt-1 text-ink-3 text-xs">− Kamomad — to'ldirilsa summa paydo bo'ladi</p>}
      {open.length > 0 && (
        <Button variant="outline" size="small" onClick={() => onSelect(areAllSelected ? [] : open.map(({ sana }) => sana))}>
          {areAllSelected ? 'Tanlovni bekor qilish' : 'Hammasini tanlash'}
        </Button>
      )}
      <Dialog open={shownDay !== undefined} onOpenChange={() => setShown(undefined)}>
        {shownDay && <DayDetails day={shownDay} />}
      </Dialog>
    </>
  )
}

/** What is left of an open day, what was handed over of a settled one. */
function cellText({ holat, topshirilgan, qoldiq, kutilgan }: CollectionDay): string | undefined {
  if (holat === 'minus') return '−'
  if (holat === 'topshirilgan') return compactCollectionAmount(topshirilgan)
  return holat === 'pul_yoq' ? undefined : compactCollectionAmount(qoldiq || kutilgan)
}

function DayDetails({ day }: { day: CollectionDay }) {
  return (
    <DialogContent>
      <DialogHeader>
        <DialogTitle>{day.sana}</DialogTitle>
      </DialogHeader>
      <div className="grid gap-2">
        <p>Kutilgan: {fmtSom(day.kutilgan)}</p>
        <p>Topshirilgan: {fmtSom(day.topshirilgan)}</p>
        <p className="font-semibold">Qoldiq: {fmtSom(day.qoldiq)}</p>
        {day.holat === 'minus' && <p className="text-ink-2">Kamomad — to'ldirilsa summa paydo bo'ladi</p>}
        {day.raqamlar?.length > 0 && <p className="text-ink-2">Kvitansiyalar: {day.raqamlar.join(', ')}</p>}
      </div>
    </DialogContent>
  )
}
