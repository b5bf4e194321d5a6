import { useQuery } from '@tanstack/react-query'
import { Banknote, CircleCheck, FileText, Hourglass } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { useMinuteClock } from '#/attendance/useMinuteClock'
import { fmtSom } from '#/core/numberFormat'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { BarChart } from '#/core/ui/BarChart'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { FiguresSkeleton } from '#/core/ui/FiguresSkeleton'
import { FilterChips } from '#/core/ui/FilterChips'
import { LineChart } from '#/core/ui/LineChart'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { StatCard } from '#/core/ui/StatCard'
import {
  ANALYTICS_PERIODS,
  type AnalyticsPeriod,
  analyticsFigures,
  axisAmount,
  doctorAnalyticsQuery,
  doctorAnalyticsRange,
} from './doctorAnalyticsPage/doctorAnalytics'
import { useDoctorFeeds } from './useDoctorFeeds'

/** What prescriptions have earned, and what is paid of it. */
export function DoctorAnalyticsPage() {
  const navigate = useNavigate()
  const { profile } = useAuth()
  const seesAllBranches = isDirector(profile?.role)
  const [period, setPeriod] = useState<AnalyticsPeriod>('month')
  const range = doctorAnalyticsRange(period, useMinuteClock())
  const query = doctorAnalyticsQuery(range, seesAllBranches ? null : (profile?.branch_id ?? null))
  const records = useQuery(query)
  useDoctorFeeds(query.queryKey)

  return (
    <div className="grid grid-cols-1 gap-3">
      <PageHeader
        title="Shifokorlar tahlili"
        detail={seesAllBranches ? 'Barcha filiallar' : 'Sizning filialingiz'}
        onBack={() => navigate('/doctors')}
      />
      <FilterChips sticky label="Davr" value={period} onChange={setPeriod} options={ANALYTICS_PERIODS} />
      <Loaded query={records} waiting={<FiguresSkeleton />}>
        {(read) => <Figures figures={analyticsFigures(read, range)} />}
      </Loaded>
    </div>
  )
}

function Figures({ figures }: { figures: ReturnType<typeof analyticsFigures> }) {
  const { total, paid, remaining, prescriptions, days, products } = figures
  const formats = { formatAxis: axisAmount, formatValue: fmtSom }
  return (
    <>
      <div className="tiles lg:tiles-4">
        <StatCard title="Jami bonus" value={fmtSom(total)} icon={Banknote} />
        <StatCard title="To'langan" value={fmtSom(paid)} icon={CircleCheck} color="success" />
        <StatCard title="Qoldiq" value={fmtSom(remaining)} icon={Hourglass} color="warning" className="text-warning" />
        <StatCard title="Retseptlar" value={String(prescriptions)} icon={FileText} />
      </div>
      <Card className="grid gap-3">
        <h2>Bonus tendentsiyasi</h2>
        <LineChart
          isFilled
          {...formats}
          labels={days.map(({ day }) => day.slice(5))}
          series={[{ name: 'Bonus', values: days.map(({ bonus }) => bonus) }]}
        />
      </Card>
      <Card className="grid gap-3">
        <h2>Mahsulotlar bo'yicha bonus</h2>
        {products.length === 0 ? (
          <EmptyState title="Ma'lumot yo'q" />
        ) : (
          <BarChart
            isLying
            {...formats}
            height={60 + 36 * products.length}
            labels={products.map(({ name }) => name)}
            series={[{ name: 'Bonus', values: products.map(({ bonus }) => bonus) }]}
          />
        )}
      </Card>
    </>
  )
}
