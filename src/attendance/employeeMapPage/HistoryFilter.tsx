import { type DateRange, formatYmd, getDateRangePreset, toDateRange } from '#/core/days'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { DateRangePicker } from '#/core/ui/DateRangePicker'
import { FilterChips } from '#/core/ui/FilterChips'
import { Field } from '#/core/ui/form/Field'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { Spinner } from '#/core/ui/Spinner'
import type { MapPerson } from './mapQueries'

const PRESETS = [
  { value: 'today', label: 'Bugun' },
  { value: 'yesterday', label: 'Kecha' },
  { value: 'last7', label: 'Hafta' },
  { value: 'last30', label: 'Oy' },
] as const
export type HistoryPeriod = (typeof PRESETS)[number]['value'] | DateRange

export const historyDays = (period: HistoryPeriod): DateRange => (typeof period === 'string' ? getDateRangePreset(period) : period)

type HistoryFilterProps = {
  people: MapPerson[]
  userId: string
  onPerson: (userId: string) => void
  period: HistoryPeriod
  onPeriod: (period: HistoryPeriod) => void
  isLoading: boolean
  onShow: () => void
}

/** Whose way, and on which days. */
export function HistoryFilter({ people, userId, onPerson, period, onPeriod, isLoading, onShow }: HistoryFilterProps) {
  return (
    <Card className="grid gap-3">
      <Field label="Xodim">
        <ListChoice
          value={userId}
          onChange={onPerson}
          placeholder="Xodimni tanlang"
          options={people.flatMap(({ user_id, ism }) => (user_id ? [{ value: user_id, label: ism }] : []))}
        />
      </Field>
      <div>
        <p className="label mb-2">Sana oralig'i</p>
        <DateRangePicker
          dateRange={toDateRange(historyDays(period))}
          onConfirm={({ from, to }) => onPeriod({ from: formatYmd(from), to: formatYmd(to) })}
        />
      </div>
      <div className="min-w-0">
        <p className="label mb-2">Tezkor</p>
        <FilterChips label="Tezkor" value={typeof period === 'string' ? period : undefined} onChange={onPeriod} options={PRESETS} />
      </div>
      <Button disabled={!userId || isLoading} onClick={onShow}>
        {isLoading && <Spinner />}
        {isLoading ? 'Yuklanmoqda...' : "Ko'rsatish"}
      </Button>
    </Card>
  )
}
