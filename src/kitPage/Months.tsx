/*
 * Shows a month grid and a month picker that share one month state, so choosing in either moves
 * both. Day contents are computed from the date alone, and clicked days are collected in a list of
 * full day keys, which keeps choices from different months apart.
 */
import { useState } from 'react'
import { type DayKey, parseYmd } from '#/core/days'
import { formatCompactSum } from '#/core/numberFormat'
import { Card } from '#/core/ui/Card'
import { type MonthDay, MonthGrid } from '#/core/ui/MonthGrid'
import { MonthGridPicker } from '#/core/ui/MonthGridPicker'
import { addMonths, currentMonth } from '#/core/ui/yearMonth'
import { useToday } from '#/core/useToday'
import { Section } from './Section'

const STATES = [
  { tone: 'success', label: 'Topshirilgan' },
  { tone: 'warning', label: 'Qisman' },
  { tone: 'destructive', label: 'Topshirilmagan' },
] as const

export function Months() {
  const today = useToday()
  const [month, setMonth] = useState(currentMonth)
  const [chosen, setChosen] = useState<readonly DayKey[]>([])

  // The order of the checks matters: today stays without content even when it falls on the 21st.
  function getDay(day: DayKey): MonthDay | undefined {
    const date = Number(day.slice(-2))
    if (day === today) return undefined
    if (date === 21) return { text: '−', tone: 'neutral', state: 'Kamomad' }
    const state = date > 26 ? STATES[2] : date === 12 ? STATES[1] : STATES[0]
    const isChosen = state === STATES[0] ? undefined : chosen.includes(day)
    // The sum grows with the date: the 12th gives 3 900 000 + 12 × 310 000 = 7 620 000, with the
    // warning tone.
    return { text: formatCompactSum(3_900_000 + date * 310_000), tone: state.tone, state: state.label, isChosen }
  }

  return (
    <Section title="Oy">
      <Card className="p-3">
        <MonthGrid
          month={month}
          onMonthChange={setMonth}
          lastMonth={addMonths(currentMonth(parseYmd(today)), 1)}
          getDay={getDay}
          onDayClick={(day) => setChosen(chosen.includes(day) ? chosen.filter((other) => other !== day) : [...chosen, day])}
          legend={STATES}
        />
      </Card>
      <Card>
        <MonthGridPicker chosen={month} onChoose={(year, month) => setMonth({ year, month })} />
      </Card>
    </Section>
  )
}
