import { ArrowDownToLine, ArrowLeftRight, ArrowUpFromLine, ChevronDown, Wallet } from 'lucide-react'
import { useState } from 'react'
import { parseYmd } from '#/core/days'
import { ModuleGuideButton } from '#/core/moduleGuide/ModuleGuideButton'
import { sumMoney } from '#/core/money'
import { fmtSignedSom, fmtSom } from '#/core/numberFormat'
import { useBranchNames, useStaffNames } from '#/core/query/referenceData'
import { Card } from '#/core/ui/Card'
import { MONTH_NAMES } from '#/core/ui/calendarNames'
import { classes } from '#/core/ui/classes'
import { EmptyState } from '#/core/ui/EmptyState'
import { Select } from '#/core/ui/form/Select'
import { ListRow, ListRowSkeletons, Tile } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { currentMonth, monthRange, type YearMonth } from '#/core/ui/yearMonth'
import { useToday } from '#/core/useToday'
import { useIsMobile } from '#/core/viewport'
import { BranchFilter } from './BranchFilter'
import { describeClosed } from './ClosedMoney'
import { FigureTile } from './FigureTile'
import { LedgerTransactionList } from './LedgerTransactionList'
import { groupByCategory, sumCancelled, sumFlow } from './moneyFlowPage/categoryGroups'
import { type CashLedgerEntry, ledgerCategoryEmoji, ledgerCategoryLabel } from './secondCash'
import { useCashLedger, useCashLedgerBalances, useCashLedgerLive } from './useCashLedger'

const YEARS_BACK = 2
const inkOf = (amount: number) => (amount < 0 ? 'destructive' : 'success')

/** Where the second cash of a month came from and where it went, apart from the turnover. */
export function MoneyFlowPage() {
  const now = currentMonth(parseYmd(useToday())) // a month that nobody has chosen goes along with the calendar
  const [chosen, setChosen] = useState<YearMonth>()
  const [branchId, setBranchId] = useState('all')
  const month = chosen ?? now
  const branch = branchId === 'all' ? undefined : branchId

  const ledger = useCashLedger({ branchId: branch, ...monthRange(month) })
  const balances = useCashLedgerBalances(branch)
  useCashLedgerLive()

  return (
    <div className="grid gap-3">
      <PageHeader
        title="Pul harakati"
        beside={<ModuleGuideButton moduleKey="second_cash" />}
        detail="Real pul qayerdan keldi va qayerga ketdi — savdo aylanmasi bilan aralashtirilmaydi"
      />
      <div className="tiles md:tiles-3">
        <Select
          aria-label="Oy"
          value={String(month.month)}
          onChange={(value) => setChosen({ ...month, month: Number(value) })}
          options={MONTH_NAMES.map((label, value) => ({ value: String(value), label }))}
        />
        <Select
          aria-label="Yil"
          value={String(month.year)}
          onChange={(value) => setChosen({ ...month, year: Number(value) })}
          options={Array.from({ length: YEARS_BACK + 1 }, (_, back) => String(now.year - back)).map((year) => ({
            value: year,
            label: year,
          }))}
        />
        <BranchFilter value={branchId} onChange={setBranchId} offersAll />
      </div>
      <div className={classes('tiles lg:tiles-4', balances.isLoading && 'wait-alone')}>
        <FigureTile title="Jami kirim" icon={ArrowDownToLine} read={ledger} value={(rows) => sumFlow(rows).totalIn} tone="success" />
        <FigureTile title="Jami chiqim" icon={ArrowUpFromLine} read={ledger} value={(rows) => sumFlow(rows).totalOut} tone="destructive" />
        <FigureTile
          title="Sof pul harakati"
          icon={ArrowLeftRight}
          read={ledger}
          value={(rows) => sumFlow(rows).net}
          format={fmtSignedSom}
          tone={inkOf}
          isWide
        />
        <FigureTile
          title="Ikkinchi kassa qoldig‘i"
          icon={Wallet}
          read={balances}
          value={(rows) => sumMoney(rows.map((row) => row.current_balance))}
          note={describeClosed}
          format={fmtSignedSom}
          tone={(amount) => (amount < 0 ? 'destructive' : undefined)}
        />
      </div>
      <Cancelled amount={sumCancelled(ledger.data ?? [])} />
      <Card className="overflow-clip p-0">
        <h2 className="border-b px-4 py-3">Kategoriyalar</h2>
        <Loaded query={ledger} waiting={<ListRowSkeletons />}>
          {(rows) => <Categories rows={rows} showBranch={!branch} />}
        </Loaded>
      </Card>
    </div>
  )
}

function Cancelled({ amount }: { amount: number }) {
  if (amount === 0) return null
  return (
    <p className="text-ink-3 text-sm">
      Kirimda ham, chiqimda ham bekor qilingan {fmtSom(amount)} bor: ular bir-birini yopadi va kassani o‘zgartirmaydi.
    </p>
  )
}

function Categories({ rows, showBranch }: { rows: readonly CashLedgerEntry[]; showBranch: boolean }) {
  const names = useStaffNames()
  const branchNames = useBranchNames()
  const isMobile = useIsMobile()
  const [open, setOpen] = useState<string>()
  if (rows.length === 0) return <EmptyState title="Bu davrda pul harakati yo‘q" icon={ArrowLeftRight} />
  return groupByCategory(rows).map(({ category, rows: ofCategory, net }) => {
    const isOpen = open === category
    const total = (
      <span className={classes('amount font-semibold text-base', net === 0 ? 'text-ink' : net < 0 ? 'text-destructive' : 'text-success')}>
        {net > 0 && '+'}
        {net < 0 && '−'}
        {fmtSom(Math.abs(net))}
      </span>
    )
    return (
      <section key={category} className="border-t first:border-t-0">
        <ListRow
          start={<Tile className="bg-sunken">{ledgerCategoryEmoji(category)}</Tile>}
          title={
            <>
              {ledgerCategoryLabel(category)}{' '}
              <span className="whitespace-nowrap font-normal text-ink-3 text-sm">{ofCategory.length} tranzaksiya</span>
            </>
          }
          detail={isMobile && <span className="block text-right">{total}</span>}
          end={
            <span className="flex items-center gap-3">
              {!isMobile && total}
              <ChevronDown aria-hidden className={classes('size-5 text-ink-3 transition-transform', isOpen && 'rotate-180')} />
            </span>
          }
          onClick={() => setOpen(isOpen ? undefined : category)}
        />
        {isOpen && (
          <div className="border-t bg-page">
            <LedgerTransactionList rows={ofCategory} names={names} branchNames={branchNames} showBranch={showBranch} />
          </div>
        )}
      </section>
    )
  })
}
