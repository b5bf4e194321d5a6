import { addDays, type DateRange, type DayKey, formatYmd, toDateRange } from '#/core/days'
import { useStaffChoices } from '#/core/query/referenceData'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { DateRangePicker } from '#/core/ui/DateRangePicker'
import { FilterChips } from '#/core/ui/FilterChips'
import { Field } from '#/core/ui/form/Field'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { Spinner } from '#/core/ui/Spinner'
import { PERIODS, type Period, periodDays } from '../control/periods'
import type { MapPerson } from './mapQueries'

/** The last seven and thirty days. */
export const historyDays = (period: Period, today: DayKey): DateRange =>
  periodDays(period, today, {
    hafta: { from: addDays(today, -6), to: today },
    oy: { from: addDays(today, -29), to: today },
  })

type HistoryFilterProps = {
  people: MapPerson[]
  userId: string
  onPerson: (userId: string) => void
  period: Period
  range: DateRange
  onPeriod: (period: Period) => void
  isLoading: boolean
  onShow: () => void
}

/** Whose way, and on which days. */
export function HistoryFilter({ people, userId, onPerson, period, range, onPeriod, isLoading, onShow }: HistoryFilterProps) {
  return (
    <Card className="grid gap-3">
      <Field label="Xodim">
        <ListChoice value={userId} onChange={onPerson} placeholder="Xodimni tanlang" options={useStaffChoices(people)} />
      </Field>
      <div>
        <p className="label mb-2">Sana oralig'i</p>
        <DateRangePicker
          dateRange={toDateRange(range)}
          onConfirm={({ from, to }) => onPeriod({ from: formatYmd(from), to: formatYmd(to) })}
        />
      </div>
      <div className="min-w-0">
        <p className="label mb-2">Tezkor</p>
        <FilterChips label="Tezkor" value={typeof period === 'string' ? period : undefined} onChange={onPeriod} options={PERIODS} />
      </div>
      <Button disabled={!userId || isLoading} onClick={onShow}>
        {isLoading && <Spinner />}
        {isLoading ? 'Yuklanmoqda...' : "Ko'rsatish"}
      </Button>
    </Card>
  )
}
