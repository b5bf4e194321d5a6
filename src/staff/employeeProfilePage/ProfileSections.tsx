import type { ReactNode } from 'react'
import type { WorkDay } from '#/attendance/workDays'
import { formatHoursMinutes } from '#/attendance/workHours'
import { ABSENCES } from '#/attendance/workTerms'
import { formatDateDmy } from '#/core/days'
import { fmtSom, formatUz } from '#/core/numberFormat'
import { Amount } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { BarChart } from '#/core/ui/BarChart'
import { Card } from '#/core/ui/Card'
import { SHORT_MONTH_NAMES } from '#/core/ui/calendarNames'
import { classes } from '#/core/ui/classes'
import { LineChart } from '#/core/ui/LineChart'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { StatCard } from '#/core/ui/StatCard'
import { Facts } from './Facts'
import { scoreTone } from './ProfileHeader'
import type { EmployeeProfileFigures } from './profileFigures'
import type { EmployeeRecords } from './profileQueries'

const BONUSES_SHOWN = 20

type SectionProps = { figures: EmployeeProfileFigures }

export function ProfileSection({ title, className, children }: { title: string; className?: string; children: ReactNode }) {
  return (
    <section className={classes('grid grid-cols-1 gap-2', className)}>
      <h2>{title}</h2>
      {children}
    </section>
  )
}

function presenceOf({ state }: WorkDay) {
  if (state === 'worked' || state === 'late') return { value: 'Kelgan ✅', ink: 'text-success' }
  return state === 'absent' ? { value: 'Kelmagan ❌', ink: 'text-destructive' } : { value: ABSENCES[state].label }
}

export function TodaySection({ figures: { today } }: SectionProps) {
  if (!today) return null
  return (
    <ProfileSection title="Bugungi holat">
      <Card className="@container">
        <Facts
          areShort
          facts={[
            { label: 'Ish vaqti', value: formatHoursMinutes(today.workedMin) },
            {
              label: 'Keldi',
              value: today.checkIn || '—',
              detail: today.checkOut ? `Ketdi: ${today.checkOut}` : today.checkIn && 'Hali ketmagan',
            },
            today.lateMin > 0
              ? { label: 'Kechikish', value: `${today.lateMin} min`, ink: 'text-warning' }
              : { label: 'Kechikish', value: "Yo'q", ink: 'text-success' },
            { label: 'Holat', ...presenceOf(today) },
          ]}
        />
      </Card>
    </ProfileSection>
  )
}

export function MonthSections({ figures: { month, totalBonus } }: SectionProps) {
  return (
    <>
      <ProfileSection title="Oylik ko'rsatkichlar">
        <Card>
          <Facts
            facts={[
              { label: 'Ishlangan kunlar', value: `${month.worked} kun` },
              { label: 'Kelmagan', value: `${month.absent} kun` },
              { label: 'Kech qolgan', value: `${month.late} kun` },
              { label: 'Jami soat', value: formatHoursMinutes(month.totalMin) },
              { label: "O'rtacha soat", value: formatHoursMinutes(month.avgMin), detail: 'kuniga' },
            ]}
          />
        </Card>
      </ProfileSection>
      <ProfileSection title="Moliyaviy ma'lumotlar">
        <div className="tiles md:tiles-4">
          <StatCard title="Oylik maosh" value={fmtSom(month.paid)} />
          <StatCard title="💰 Oylik bonus" value={fmtSom(month.givenBonus)} />
          <StatCard title="🏆 Jami bonus" value={fmtSom(totalBonus)} />
          <StatCard title="Oylik jarima" value={fmtSom(month.penalty)} />
        </div>
      </ProfileSection>
    </>
  )
}

export function DebtCard({ figures: { debt } }: SectionProps) {
  const ink = debt.current > 0 ? 'text-destructive' : 'text-success'
  return (
    <Card className="grid grid-cols-1 gap-3">
      <h2>Qarz holati</h2>
      <Facts
        facts={[
          { label: 'Oldingi qarz', value: debt.initial },
          { label: 'Tizimdagi qarzlar', value: debt.system },
          { label: "To'langan", value: debt.paid, ink: 'text-success' },
          { label: 'Jami qoldiq', value: debt.current, ink },
        ]}
      />
      <p className="flex flex-wrap items-baseline justify-between gap-x-3 border-t pt-3">
        Yagona qarz balansi
        <Amount value={debt.current} unit="so'm" className={`ml-auto font-bold text-lg ${ink}`} />
      </p>
      {debt.total > 0 && <ProgressBar percent={((debt.total - debt.current) / debt.total) * 100} color="success" />}
    </Card>
  )
}

export function YearCard({ figures: { year } }: SectionProps) {
  return (
    <Card className="grid grid-cols-1 content-start gap-3">
      <h2>Yillik umumiy</h2>
      <Facts
        facts={[
          { label: 'Ish kunlari', value: String(year.worked) },
          { label: 'Kelmagan', value: String(year.absent) },
          { label: 'Kechikish', value: String(year.late) },
          { label: "O'rt. soat", value: formatHoursMinutes(year.avgMin) },
          { label: 'Jami maosh', value: year.paid, ink: 'text-success' },
          { label: 'Jami bonus', value: year.bonus, ink: 'text-success' },
        ]}
      />
    </Card>
  )
}

export function RatingCard({ figures: { rating } }: SectionProps) {
  return (
    <Card className="grid grid-cols-1 content-start gap-3">
      <h2>Xodim reytingi</h2>
      <Facts
        facts={[
          { label: 'Bonus', value: `+${formatUz(rating.bonusPoints)}` },
          { label: 'Qaytarish', value: `+${formatUz(rating.refundPoints)}` },
          { label: "Qarz yig'ish", value: `+${formatUz(rating.debtPoints)}` },
          { label: "Qarz to'lovi", value: `+${formatUz(rating.debtRepaymentPoints)}` },
          { label: 'Kechikish', value: `-${formatUz(rating.latePoints)}`, ink: 'text-destructive' },
        ]}
      />
      <div className="flex items-center gap-3">
        <ProgressBar percent={rating.score} color={scoreTone(rating.score)} className="flex-1" />
        <b className={rating.color}>{rating.score}%</b>
      </div>
    </Card>
  )
}

export function ProfileCharts({ figures: { daysByMonth, paidByMonth } }: SectionProps) {
  return (
    <div className="grid grid-cols-1 gap-3 md:grid-cols-2">
      <Card className="grid grid-cols-1 content-start gap-3">
        <h2>📊 Oylik davomat (yil bo'yicha)</h2>
        <BarChart
          labels={SHORT_MONTH_NAMES}
          series={[{ name: 'kunlar', values: daysByMonth }]}
          formatAxis={String}
          formatValue={(days) => `${days} kun`}
        />
      </Card>
      <Card className="grid grid-cols-1 content-start gap-3">
        <h2>💰 Oylik to'lovlar trendi</h2>
        {paidByMonth.length > 0 ? (
          <LineChart
            labels={paidByMonth.map(({ label }) => label)}
            series={[{ name: "To'lov", values: paidByMonth.map(({ sum }) => sum) }]}
          />
        ) : (
          <p className="py-8 text-center text-ink-3">Ma'lumot yo'q</p>
        )}
      </Card>
    </div>
  )
}

export function BonusHistory({ bonuses, total }: { bonuses: EmployeeRecords['bonuses']; total: number }) {
  if (bonuses.length === 0) return null
  return (
    <Card className="p-0">
      <div className="flex flex-wrap items-center justify-between gap-2 border-b px-4 py-2.5">
        <h2>🎁 Bonus tarixi</h2>
        <Badge tone="success">Jami: {fmtSom(total)}</Badge>
      </div>
      <ul className="max-h-80 overflow-y-auto px-4">
        {bonuses.slice(0, BONUSES_SHOWN).map(({ id, amount, note, created_at }) => (
          <li key={id} className="flex flex-wrap items-baseline justify-between gap-x-3 border-t py-2.5 first:border-t-0">
            <span className="amount font-semibold text-success">+{fmtSom(amount)}</span>
            <span className="text-ink-3 text-sm">{formatDateDmy(created_at)}</span>
            {note && <span className="basis-full text-ink-2 text-sm wrap-anywhere">{note}</span>}
          </li>
        ))}
      </ul>
    </Card>
  )
}
