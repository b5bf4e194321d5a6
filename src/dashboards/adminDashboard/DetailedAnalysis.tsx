import { Banknote, CircleCheck, CreditCard, House, LocateOff, LogIn, type LucideIcon, MapPinOff, Smartphone, Vault } from 'lucide-react'
import { Link } from 'react-router'
import { rangeInWords } from '#/core/days'
import { Amount } from '#/core/ui/Amount'
import { Card } from '#/core/ui/Card'
import { CardBoundary } from '#/core/ui/CardBoundary'
import { classes } from '#/core/ui/classes'
import { FailedState } from '#/core/ui/FailedState'
import { Figure } from '#/core/ui/Figure'
import { lateCard } from '#/core/ui/lateCard'
import { isAfterCutover, UNTIL_CUTOVER } from '#/finance/financeTotals'
import { DisciplineTop5 } from '../discipline/DisciplineTop5'
import { AnalysisFilters } from './AnalysisFilters'
import { BranchComparison } from './BranchComparison'
import { ALL_BRANCHES } from './directorPeriodQuery'
import { FinanceCards, orMissing } from './FinanceCards'
import { SectionHeader } from './SectionHeader'
import { ChartSkeleton, ListSkeleton } from './skeletons'
import type { Analysis } from './useAnalysis'

const SalaryStatsTable = lateCard(async () => (await import('#/payroll/SalaryStatsTable')).SalaryStatsTable, <ListSkeleton rows={4} />)
const ExpiredProductsAnalytics = lateCard(
  async () => (await import('#/suppliers/ExpiredProductsAnalytics')).ExpiredProductsAnalytics,
  <ChartSkeleton />,
)
const AuditReportPanel = lateCard(async () => (await import('#/finance/AuditReportPanel')).AuditReportPanel, <ListSkeleton rows={3} />)

type DetailedAnalysisProps = { analysis: Analysis; syncing: boolean; onSync: () => void }

/** Everything about a period, of all branches or of one. */
export function DetailedAnalysis({ analysis, syncing, onSync }: DetailedAnalysisProps) {
  const { totals, days, preset, rows = [], branch, hasFailed } = analysis
  const loading = !totals && !hasFailed
  const figure = (value: number | undefined) => orMissing(value, analysis)
  const topDebtor = totals?.topDebtor

  return (
    <div className="grid grid-cols-1 gap-3">
      <AnalysisFilters analysis={analysis} syncing={syncing} onSync={onSync} />
      {hasFailed && (
        <Card className="p-0">
          <FailedState onRetry={analysis.retry} busy={analysis.isFetching} />
        </Card>
      )}

      <div
        aria-busy={analysis.isOfLastChoice}
        className={classes('grid grid-cols-1 gap-3', analysis.isOfLastChoice && 'opacity-40 transition-opacity delay-200')}
      >
        <SectionHeader
          title={preset === 'today' ? 'Bugungi natija' : 'Davr natijasi'}
          description={[days && rangeInWords(days), "To'lov turlari bo'yicha savdo"].filter(Boolean).join(' · ')}
          module="sales"
        />
        <Card className="grid grid-cols-1 gap-3">
          <h3>💰 Savdo tafsiloti</h3>
          <div className="tiles lg:tiles-3">
            <PaymentTypeTile label="Bank naqt puli" value={totals?.naxt} color="text-success" icon={Banknote} loading={loading} />
            <PaymentTypeTile label="Humo" value={totals?.humo} color="text-teal" icon={CreditCard} loading={loading} />
            <PaymentTypeTile label="Uzcard" value={totals?.uzkard} color="text-primary" icon={CreditCard} loading={loading} />
            <PaymentTypeTile label="Click" value={totals?.click} color="text-violet" icon={Smartphone} loading={loading} />
            <PaymentTypeTile label="Qora kassa" value={totals?.qoraKassa} color="text-ink" icon={Vault} loading={loading} />
            <PaymentTypeTile label="Ikkinchi kassa" value={totals?.uygaPul} color="text-gold-ink" icon={House} loading={loading} />
          </div>
          <p className="flex flex-wrap items-baseline gap-x-3 border-t pt-3 font-semibold">
            👉 JAMI SAVDO
            <Figure value={figure(totals?.jamiSavdo)} className="flex-1 basis-36 text-right" />
          </p>
        </Card>

        <SectionHeader title="Moliyaviy holat" description="Daromad, xarajat va aylanma" module="finance" />
        <FinanceCards analysis={analysis} />
        <Card>
          <h3>💼 Jami aylanma</h3>
          <p className="text-ink-3 text-xs">
            Naqd + Humo + UzCard + Click + Ikkinchi kassa + Ortiqcha summa
            {days && !isAfterCutover(days.from) && ` + ${UNTIL_CUTOVER} Qora kassa va kassadan to'langan pullar`}
          </p>
          <Figure value={figure(totals?.jamiSavdo)} className="mt-1" />
        </Card>

        <SectionHeader title="Filiallar" description="Taqqoslash va reyting" module="branches" />
        {branch === ALL_BRANCHES && rows.length >= 2 && <BranchComparison rows={rows} />}
        <Card>
          <h3>Distribyutor qarzlari (moliyadan alohida)</h3>
          <p className="mt-2 flex flex-wrap items-baseline gap-x-3 text-ink-2">
            Jami qolgan qarz
            <Figure value={figure(totals?.totalDebt)} className="flex-1 basis-36 text-right text-ink" />
          </p>
          {topDebtor && topDebtor.debt > 0 && (
            <p className="mt-2 flex flex-wrap items-baseline gap-x-3 border-t pt-2 text-ink-2 text-sm">
              Eng katta qarzdor
              <span className="wrap-anywhere ml-auto font-semibold text-ink">
                {topDebtor.nom} — <Amount value={topDebtor.debt} unit="so'm" />
              </span>
            </p>
          )}
        </Card>

        <SectionHeader title="Xodimlar faoliyati" description="Davomat va intizom" module="attendance" />
        <Card className="grid grid-cols-1 gap-3">
          <h3>📋 Davomat xulosasi</h3>
          <div className="tiles sm:tiles-4">
            <AttendanceTile icon={LogIn} label="Jami kirishlar" value={totals?.total} color="text-primary" loading={loading} />
            <AttendanceTile icon={CircleCheck} label="Normal" value={totals?.normal} color="text-success" loading={loading} />
            <AttendanceTile
              icon={MapPinOff}
              label="Hudud tashqarisi"
              value={totals?.outsideArea}
              color="text-destructive"
              loading={loading}
            />
            <AttendanceTile icon={LocateOff} label="GPS xatolik" value={totals?.gpsFailed} color="text-warning" loading={loading} />
          </div>
        </Card>
      </div>

      <SectionHeader title="Hisobotlar" module="reports" />
      <SalaryStatsTable />
      <ExpiredProductsAnalytics />
      <AuditReportPanel />
      <CardBoundary>
        <DisciplineTop5 />
      </CardBoundary>
    </div>
  )
}

const PAYMENT_ANALYTICS_ROUTES = {
  Naqd: '/payment-analytics/naqd',
  'Bank naqt puli': '/payment-analytics/naqd',
  Humo: '/payment-analytics/humo',
  Uzcard: '/payment-analytics/uzcard',
  Click: '/payment-analytics/click',
  'Qora kassa': '/payment-analytics/qora_kassa',
  'Ikkinchi kassa': '/payment-analytics/uyga_pul',
}

type TileProps = { value?: number; color: string; icon: LucideIcon; loading: boolean }

/** What one channel took in. A tap opens its own analysis. */
function PaymentTypeTile({ label, value, color, icon: Icon, loading }: TileProps & { label: keyof typeof PAYMENT_ANALYTICS_ROUTES }) {
  return (
    <Link to={PAYMENT_ANALYTICS_ROUTES[label]} className="min-w-0 rounded-field bg-sunken px-3 py-2.5 active:bg-line">
      <span className="flex items-start justify-between gap-2 text-ink-2 text-sm">
        {label}
        <Icon aria-hidden className={`size-4.5 shrink-0 ${color}`} />
      </span>
      <Figure value={orMissing(value, { hasFailed: !loading })} size="row" />
    </Link>
  )
}

function AttendanceTile({ icon: Icon, label, value, color, loading }: TileProps & { label: string }) {
  return (
    <div className="min-w-0 rounded-field bg-sunken px-3 py-2.5">
      <p className="flex items-start justify-between gap-2 text-ink-2 text-sm">
        {label}
        <Icon aria-hidden className={`size-4.5 shrink-0 ${color}`} />
      </p>
      <Figure value={orMissing(value, { hasFailed: !loading })} unit="" />
    </div>
  )
}
