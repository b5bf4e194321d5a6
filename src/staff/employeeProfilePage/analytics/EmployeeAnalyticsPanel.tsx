/*
 * Lets the reader pick a period, loads one person's records for it and shows them as a rating,
 * counts, a score, a calendar, an activity map and trends. The period is the state that drives the
 * rest: it gives the date range, the range goes into the query, and the loaded records reach
 * `Analytics`. There the sessions become one list of days, which the counts, score, calendar, map
 * and trends share. The chips, the month picker and the calendar's own paging all write back to
 * that same period. A second state, inside `Analytics`, says which proof is open.
 */
import { useQuery } from '@tanstack/react-query'
import { CalendarX, CircleCheck, Clock, Gift, Palmtree } from 'lucide-react'
import { useState } from 'react'
import { isAtWork, type WorkDay, workDaysOf } from '#/attendance/workDays'
import { type DateRange, type DayKey, parseYmd } from '#/core/days'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { Badge } from '#/core/ui/Badge'
import { BarChart } from '#/core/ui/BarChart'
import { Calendar } from '#/core/ui/Calendar'
import { Card } from '#/core/ui/Card'
import { monthAndYear } from '#/core/ui/calendarNames'
import { FilterChips } from '#/core/ui/FilterChips'
import { LineChart } from '#/core/ui/LineChart'
import { Loaded } from '#/core/ui/Loaded'
import { MonthGrid } from '#/core/ui/MonthGrid'
import { PickingChip } from '#/core/ui/PickingChip'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { StatCard } from '#/core/ui/StatCard'
import { currentMonth } from '#/core/ui/yearMonth'
import { useToday } from '#/core/useToday'
import { scoreTone } from '../ProfileHeader'
import { ProfileSection } from '../ProfileSections'
import { ActivityMap } from './ActivityMap'
import { bonusSources, DAY_STATES, isExpected, monthlyTrend, performanceScore } from './analyticsFigures'
import { ANALYTICS_PERIOD_LABELS, type AnalyticsPeriod, analyticsDays } from './analyticsPeriod'
import { type AnalyticsRecords, employeeAnalyticsQuery } from './analyticsQuery'
import { DisciplineRatingCard } from './DisciplineRatingCard'
import { type ProofDayKind, ProofDayList } from './ProofDayList'
import { ProofDialog } from './ProofDialog'

/**
 * `Object.keys` is typed as plain strings, hence the cast back to the preset names. The chips
 * stand in the order in which the labels are declared.
 */
const PRESETS = (Object.keys(ANALYTICS_PERIOD_LABELS) as (keyof typeof ANALYTICS_PERIOD_LABELS)[]).map((value) => ({
  value,
  label: ANALYTICS_PERIOD_LABELS[value],
}))

/**
 * Its keys are also the values that the open proof can take in `Analytics`. `satisfies` demands a
 * title for each kind of day, so a new kind can't be added without one.
 */
const PROOF_TITLES = {
  worked: 'Ishlangan kunlar',
  absent: 'Kelmagan kunlar',
  late: 'Kechikkan kunlar',
  leave: "Ta'til kunlari",
  bonus: 'Bonus tafsiloti',
} satisfies Record<ProofDayKind | 'bonus', string>

/**
 * A period is either the name of a preset or a month of its own. Its `month` counts from 0 as in
 * `Date`, so { year: 2026, month: 4 } stands for May 2026.
 */
const monthLabel = (period: AnalyticsPeriod) =>
  typeof period === 'string' ? ANALYTICS_PERIOD_LABELS[period] : monthAndYear(new Date(period.year, period.month))

/** One person's attendance and bonuses in a period. Every figure opens the days or amounts behind it. */
export function EmployeeAnalyticsPanel({ userId }: { userId: string }) {
  const today = useToday()
  const [period, setPeriod] = useState<AnalyticsPeriod>('this_month')
  // Worked out from today on each render, so a preset such as this month moves on by itself when
  // `today` changes, without the stored period being touched.
  const range = analyticsDays(period, parseYmd(today))
  // The time of the last successful load is later passed down as `now`. That keeps the figures
  // steady between renders and ties them to the moment the records were fetched; a fresh `new
  // Date()` in the render could judge old sessions by a later clock.
  const query = useQuery(employeeAnalyticsQuery(userId, range))
  return (
    <ProfileSection title="Analitika va isbot tizimi" className={query.isLoading ? 'wait-alone' : undefined}>
      <div className="grid grid-cols-1 gap-3">
        <FilterChips label="Davr" value={typeof period === 'string' ? period : undefined} onChange={setPeriod} options={PRESETS}>
          <MonthChip period={period} onChange={setPeriod} />
        </FilterChips>
        <Loaded query={query} waiting={<Card className="py-10 text-center text-ink-3">Reyting hisoblanmoqda...</Card>}>
          {(records) => (
            <Analytics records={records} range={range} period={period} onPeriodChange={setPeriod} now={new Date(query.dataUpdatedAt)} />
          )}
        </Loaded>
      </div>
    </ProfileSection>
  )
}

/**
 * A preset leaves this chip unchosen with its general label. With a month of its own the chip
 * carries that month's name, and the calendar opens there.
 */
function MonthChip({ period, onChange }: { period: AnalyticsPeriod; onChange: (period: AnalyticsPeriod) => void }) {
  const isOwn = typeof period !== 'string'
  return (
    <PickingChip label={isOwn ? monthLabel(period) : 'Maxsus oy'} isChosen={isOwn}>
      {(close) => (
        <Calendar
          mode="single"
          defaultMonth={isOwn ? new Date(period.year, period.month) : undefined}
          onSelect={(day) => {
            // Only the month of the picked day counts: 17 May selects the whole of May. If no day
            // comes, the period stays as it is, and the picker closes in either case.
            if (day) onChange(currentMonth(day))
            close()
          }}
        />
      )}
    </PickingChip>
  )
}

type AnalyticsProps = {
  records: AnalyticsRecords
  range: DateRange
  period: AnalyticsPeriod
  onPeriodChange: (period: AnalyticsPeriod) => void
  now: Date
}

function Analytics({ records, range, period, onPeriodChange, now }: AnalyticsProps) {
  const [shown, setShown] = useState<keyof typeof PROOF_TITLES>()
  // The one reading of the sessions for this component. Filter this list rather than deriving days
  // a second time, so that a tile, its proof and the calendar can't disagree.
  const days = workDaysOf(records.sessions, range, records.terms, now)
  // These lists overlap: `isAtWork` also accepts late days, so somebody late on 5 May appears
  // under both worked and late. The four counts may therefore add up to more than the days of the
  // period. Each tile shows the length of the very list that its dialog opens.
  const byKind: Record<ProofDayKind, WorkDay[]> = {
    worked: days.filter(isAtWork),
    absent: days.filter(({ state }) => state === 'absent'),
    late: days.filter(({ state }) => state === 'late'),
    leave: days.filter(({ state }) => state === 'leave'),
  }
  const sources = bonusSources(records)
  // Summed from the same sources that the dialog lists, so its total matches its rows. The score
  // takes this sum as well.
  const bonus = sumMoney(sources.map(({ sum }) => sum))
  const score = performanceScore(days, bonus)
  const proofHint = (unit: string) => `${unit} · isbotni ko'rish →`

  return (
    <>
      <DisciplineRatingCard records={records} range={range} now={now} />
      <div className="tiles md:tiles-5">
        <StatCard title="Ishlangan" value={byKind.worked.length} icon={CircleCheck} color="success" onClick={() => setShown('worked')}>
          <ProofHint text={proofHint('kun')} />
        </StatCard>
        <StatCard title="Kelmagan" value={byKind.absent.length} icon={CalendarX} color="destructive" onClick={() => setShown('absent')}>
          <ProofHint text={proofHint('kun')} />
        </StatCard>
        <StatCard title="Kechikkan" value={byKind.late.length} icon={Clock} color="warning" onClick={() => setShown('late')}>
          <ProofHint text={proofHint('kun')} />
        </StatCard>
        <StatCard title="Ta'tilda" value={byKind.leave.length} icon={Palmtree} onClick={() => setShown('leave')}>
          <ProofHint text={proofHint('kun')} />
        </StatCard>
        <StatCard title="Bonus" value={bonus} icon={Gift} onClick={() => setShown('bonus')}>
          <ProofHint text={proofHint("so'm")} />
        </StatCard>
      </div>
      <Card className="grid grid-cols-1 gap-2">
        <div className="flex flex-wrap items-center justify-between gap-2">
          <h3>Performance Score</h3>
          <Badge>{monthLabel(period)}</Badge>
        </div>
        <div className="flex items-center gap-3">
          <span className={`font-bold text-2xl ${SCORE_INKS[scoreTone(score)]}`}>{score}</span>
          <ProgressBar percent={score} color={scoreTone(score)} className="flex-1" />
        </div>
        <p className="flex flex-wrap justify-between gap-x-3 text-ink-3 text-xs">
          <span>Davomat</span>
          <span>-kechikish</span>
          <span>+motiv</span>
          <span>0-100</span>
        </p>
      </Card>
      <StateCalendar days={days} first={range.from} onMonthChange={onPeriodChange} onShow={setShown} />
      <ActivityMap days={days} />
      <Trends days={days} records={records} />
      {shown && (
        <ProofDialog title={PROOF_TITLES[shown]} onClose={() => setShown(undefined)}>
          {shown === 'bonus' ? (
            <BonusProof label={monthLabel(period)} total={bonus} sources={sources} />
          ) : (
            <ProofDayList days={byKind[shown]} kind={shown} terms={records.terms} />
          )}
        </ProofDialog>
      )}
    </>
  )
}

/**
 * Needs a key for each tone that `scoreTone` can return, as the result is used directly as the
 * index.
 */
const SCORE_INKS = { success: 'text-success', warning: 'text-warning', destructive: 'text-destructive' }

const ProofHint = ({ text }: { text: string }) => <span className="text-ink-3 text-xs">{text}</span>

type StateCalendarProps = {
  days: readonly WorkDay[]
  /**
   * The first day of the range decides which month is shown. If the last three months run from
   * 2025-11-01 to 2026-01-31, the calendar opens on November. Paging it replaces the period of the
   * whole panel by that single month.
   */
  first: DayKey
  onMonthChange: (period: AnalyticsPeriod) => void
  onShow: (kind: ProofDayKind) => void
}

function StateCalendar({ days, first, onMonthChange, onShow }: StateCalendarProps) {
  // Gives undefined for dates outside the range and for days on which nobody was expected. The
  // cast relies on that filter: `DAY_STATES` has no entry for 'future' or 'before', so letting one
  // through would break the lookup of its tone below.
  const stateOf = (date: DayKey) => days.find((day) => day.date === date && isExpected(day))?.state as keyof typeof DAY_STATES | undefined
  return (
    <Card className="grid grid-cols-1 gap-3">
      <h3>Kalendar analitikasi</h3>
      <p className="flex flex-wrap gap-x-3 text-ink-2 text-xs">
        {Object.values(DAY_STATES).map(({ label }) => (
          <span key={label}>{label}</span>
        ))}
      </p>
      <MonthGrid
        month={currentMonth(parseYmd(first))}
        onMonthChange={onMonthChange}
        getDay={(date) => {
          const state = stateOf(date)
          // Cuts the coloured circle off the label for the grid. The emoji takes two UTF-16 units
          // and the space one, so '🟢 Ishlagan' becomes 'Ishlagan'. A label starting with a
          // one-unit sign would lose its first letter here.
          return state ? { tone: DAY_STATES[state].tone, state: DAY_STATES[state].label.slice(3) } : undefined
        }}
        onDayClick={(date) => {
          // Looked up again by date, since the grid hands over nothing else. Rest days and dates
          // without a state open no dialog.
          const state = stateOf(date)
          if (state === 'worked' || state === 'late') onShow('late')
          else if (state === 'absent' || state === 'leave') onShow(state)
        }}
      />
    </Card>
  )
}

function Trends({ days, records }: Pick<AnalyticsProps, 'records'> & { days: readonly WorkDay[] }) {
  const months = monthlyTrend(days, records)
  // A trend needs at least two months to compare, so within a single month both charts are left
  // out.
  if (months.length < 2) return null
  const labels = months.map(({ name }) => name)
  return (
    <div className="grid grid-cols-1 gap-3 md:grid-cols-2">
      <Card className="grid grid-cols-1 content-start gap-3">
        <h3>📊 Kunlar trendi</h3>
        <BarChart
          labels={labels}
          series={[
            { name: 'Ishlagan', values: months.map(({ worked }) => worked) },
            { name: 'Kechikish', values: months.map(({ late }) => late), color: 'var(--color-warning)' },
          ]}
          formatAxis={String}
          formatValue={(count) => `${count} kun`}
        />
      </Card>
      <Card className="grid grid-cols-1 content-start gap-3">
        <h3>💰 Bonus trendi</h3>
        <LineChart labels={labels} series={[{ name: 'Bonus', values: months.map(({ bonus }) => bonus) }]} />
      </Card>
    </div>
  )
}

/**
 * `total` comes from the caller and must be the sum of `sources`. The names can serve as list keys
 * because `bonusSources` merges entries of the same name.
 */
function BonusProof({ label, total, sources }: { label: string; total: number; sources: ReturnType<typeof bonusSources> }) {
  return (
    <>
      <div className="tone-primary rounded-card p-4 text-center">
        <p className="text-sm">Jami bonus ({label})</p>
        <p className="amount font-bold text-xl">{fmtSom(total)}</p>
      </div>
      {sources.length === 0 && <p className="py-4 text-center text-ink-3">Bonus topilmadi</p>}
      <ul>
        {sources.map(({ name, sum }) => (
          <li key={name} className="flex flex-wrap justify-between gap-x-3 border-t py-2.5 first:border-t-0">
            <span className="min-w-0 wrap-anywhere">{name}</span>
            <span className="amount ml-auto font-semibold text-success">+{fmtSom(sum)}</span>
          </li>
        ))}
      </ul>
    </>
  )
}
