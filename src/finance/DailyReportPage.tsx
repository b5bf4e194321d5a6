import { useQuery } from '@tanstack/react-query'
import { CircleCheck, CircleDashed, Clock, CloudAlert, type LucideIcon, Store, TriangleAlert, Wallet } from 'lucide-react'
import type { DayKey } from '#/core/days'
import { ModuleGuideButton } from '#/core/moduleGuide/ModuleGuideButton'
import { sumMoney } from '#/core/money'
import { fmtSignedSom } from '#/core/numberFormat'
import { joinReads, type Read } from '#/core/query/joinReads'
import { useBranchNames, useStaffNames } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { ActionBar } from '#/core/ui/ActionBar'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { classes } from '#/core/ui/classes'
import { EmptyState } from '#/core/ui/EmptyState'
import { FailedState } from '#/core/ui/FailedState'
import { DayPicker } from '#/core/ui/form/DayPicker'
import { ListRowSkeletons } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { Notice } from '#/core/ui/Notice'
import { PageHeader } from '#/core/ui/PageHeader'
import { Skeleton } from '#/core/ui/Skeleton'
import { Tooltip } from '#/core/ui/Tooltip'
import { BranchFilter } from '#/sales/BranchFilter'
import { ClosedMoney } from '#/sales/ClosedMoney'
import { LedgerTransactionList } from '#/sales/LedgerTransactionList'
import type { CashDayStatus } from '#/sales/secondCash'
import { isTillShort, TillCount } from '#/sales/TillCount'
import { type HandOverOfDay, otherDaysCashQuery } from '#/sales/useCashLedger'
import { useOpenShift } from '#/sales/useOpenShift'
import { CashFlowCards } from './dailyReportPage/CashFlowCards'
import { ClientDebtMovesSection, EmployeeLoansCard, OtherSourcesCard } from './dailyReportPage/DebtCards'
import { DirectorPushResendCard } from './dailyReportPage/DirectorPushResendCard'
import { buildDailyReport, readCashDay, statusOfDay } from './dailyReportPage/dailyReport'
import { PrintReport } from './dailyReportPage/PrintReport'
import { ProfitFigures } from './dailyReportPage/ProfitFigures'
import { SalesFigures } from './dailyReportPage/SalesFigures'
import { SecondCashSection } from './dailyReportPage/SecondCashSection'
import { type ReportReads, useDailyReport } from './dailyReportPage/useDailyReport'
import { useReportAddress } from './dailyReportPage/useReportAddress'

/** The full money account of one branch for one shift day. */
export function DailyReportPage() {
  const { profile } = useAuth()
  const { day, branchId, hasNoBranch, isAwaitingBranch, showDay, showBranch } = useReportAddress()
  const { reads, all } = useDailyReport(branchId, day)
  const names = useStaffNames()
  const branchName = useBranchNames().get(branchId) ?? ''
  const isForDirector = isDirector(profile?.role)

  const records = all.data
  const canPrint = branchId && records && !all.isError && !all.isFetching
  return (
    <div className="grid gap-3">
      <PageHeader
        title="Kunlik hisobot"
        beside={<ModuleGuideButton moduleKey="second_cash" />}
        detail={
          <>
            Filialning bir kunlik to‘liq moliyaviy hisoboti <DailyReportStatusChip {...reads} />
          </>
        }
        action={<PrintReport buildReport={canPrint ? () => buildDailyReport(branchName, day, records, names) : undefined} />}
      />
      <div className="sticky top-(--top-bar,0px) z-20 -mx-4 flex flex-wrap gap-2 border-b bg-page px-4 py-2">
        <div className="grow basis-36">
          <DayPicker aria-label="Sana" value={day} onChange={(chosen) => chosen && showDay(chosen)} />
        </div>
        {isForDirector && <BranchFilter value={branchId} onChange={showBranch} />}
      </div>
      {branchId ? (
        <>
          {isForDirector && <DirectorPushResendCard branchId={branchId} day={day} />}
          <ReportSections reads={reads} all={all} branchId={branchId} day={day} />
        </>
      ) : hasNoBranch ? (
        <Card>
          <EmptyState title="Filial tanlanmagan" icon={Store} />
        </Card>
      ) : (
        isAwaitingBranch && <CardSkeletons heights={['h-40', 'h-44', 'h-80']} />
      )}
    </div>
  )
}

/** What could not be read now may still stand on the page from before, so it has to be said. */
function IncompleteNotice({ all }: { all: Read<unknown> }) {
  return (
    <Notice
      tone="destructive"
      icon={CloudAlert}
      title="Hisobotning bir qismi yuklanmadi"
      action={
        <Button size="small" variant="outline" busy={all.isFetching} onClick={all.refetch}>
          Qayta urinish
        </Button>
      }
    >
      Raqamlar to‘liq yoki yangi bo‘lmasligi mumkin, shuning uchun chek chiqarilmaydi.
    </Notice>
  )
}

const STATUS_SIGNS: Record<CashDayStatus, { tone: Tone; icon: LucideIcon }> = {
  empty: { tone: 'neutral', icon: CircleDashed },
  negative: { tone: 'destructive', icon: TriangleAlert },
  awaiting_collection: { tone: 'primary', icon: Clock },
  clean: { tone: 'success', icon: CircleCheck },
}

function DailyReportStatusChip({ ledger, sales, handOver }: Pick<ReportReads, 'ledger' | 'sales' | 'handOver'>) {
  const { data } = joinReads({ ledger, sales, handOver })
  const status = data && statusOfDay(data)
  // Its line is kept: what stands below must not move when the chip comes.
  if (!status) return <span aria-hidden className="my-0.5 inline-block h-6.5 w-32 align-middle" />
  const { key, label, hint } = status
  const { tone, icon: Icon } = STATUS_SIGNS[key]
  return (
    <Tooltip text={hint}>
      <span className="my-0.5 inline-block align-middle">
        <Badge tone={tone}>
          <Icon aria-hidden />
          {label}
        </Badge>
      </span>
    </Tooltip>
  )
}

type ReportSectionsProps = { reads: ReportReads; all: Read<unknown>; branchId: string; day: DayKey }

function ReportSections({ reads, all, branchId, day }: ReportSectionsProps) {
  const { sales, ledger } = reads
  const account = joinReads({ sales, ledger })
  // Without them there is no figure to show: one failure instead of ten.
  if (account.isError && !account.data) {
    return (
      <Card>
        <FailedState title="Hisobot yuklanmadi" onRetry={account.refetch} busy={account.isFetching} />
      </Card>
    )
  }
  return (
    <>
      {all.isError && <IncompleteNotice all={all} />}
      <SalesFigures {...reads} />
      <CashFlowCards {...reads} />
      <ClientDebtMovesSection {...reads} />
      <EmployeeLoansCard {...reads} day={day} />
      <OtherSourcesCard {...reads} />
      <SecondCashSection {...reads} />
      <ProfitFigures {...reads} branchId={branchId} day={day} />
      <Journal ledger={ledger} branchId={branchId} />
      {ledger.data && <CountTheCash branchId={branchId} day={day} remaining={readCashDay(ledger.data).cashRemaining} />}
      {ledger.data && <LeftToHandOver amount={readCashDay(ledger.data).cashRemaining} handOver={reads.handOver.data} />}
    </>
  )
}

/** What the day is about, in sight from its first line on. */
const LeftToHandOver = ({ amount, handOver }: { amount: number; handOver?: HandOverOfDay }) => (
  <div className={classes('md:sticky md:bottom-0 md:z-10 md:border-t md:bg-page md:py-3', handOver?.isShort && 'text-destructive')}>
    {handOver?.isSettled && handOver.handedOver > 0 ? (
      <ActionBar label="Uyga topshirildi" sum={handOver.handedOver} />
    ) : (
      <ActionBar label="Uyga topshirishga qoldi" sum={amount} />
    )}
  </div>
)

function Journal({ ledger, branchId }: Pick<ReportReads, 'ledger'> & { branchId: string }) {
  const names = useStaffNames()
  return (
    <Card className="overflow-clip p-0">
      <div className="border-b px-4 py-3">
        <h2>Tranzaksiya jurnali</h2>
        <ClosedMoney branchId={branchId} />
      </div>
      <Loaded query={ledger} waiting={<ListRowSkeletons />}>
        {(rows) => <LedgerTransactionList rows={readCashDay(rows).movements} names={names} />}
      </Loaded>
    </Card>
  )
}

type CountTheCashProps = { branchId: string; day: DayKey; remaining: number }

function CountTheCash({ branchId, day, remaining }: CountTheCashProps) {
  const otherDays = useQuery(otherDaysCashQuery(branchId, day))
  const openShift = useOpenShift(branchId)
  return (
    <Loaded query={otherDays} failedTitle="Kassa qoldig‘ini o‘qib bo‘lmadi" waiting={<Skeleton className="h-30" />}>
      {(ofOtherDays) => {
        const till = sumMoney([remaining, ofOtherDays])
        const isShort = isTillShort(till, openShift)
        return (
          <Notice title="Kassani sanang" tone={isShort ? 'destructive' : 'primary'} icon={isShort ? TriangleAlert : Wallet}>
            <TillCount till={till} day={day} balance={remaining} openShift={openShift} format={fmtSignedSom} />
            Avtomatik hisoblanadi — qo‘lda o‘zgartirilmaydi
          </Notice>
        )
      }}
    </Loaded>
  )
}
