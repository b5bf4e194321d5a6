/*
 * Lays out eight key figures of a branch as a grid of cards, four of which open to show what they
 * are made of. The figures come ready from the caller; here they are only formatted, or replaced
 * by `missing`. The panels with the details are imported late and get the raw rows, except the one
 * for profit, which gets the figures. The group around the grid keeps one card open at a time.
 */
import { CalendarCheck, Landmark, ReceiptText, ShoppingBag, TrendingUp, Users, Vault, Wallet } from 'lucide-react'
import type { DayKey } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { lateCard } from '#/core/ui/lateCard'
import { StatCard } from '#/core/ui/StatCard'
import { Waiting } from '#/core/ui/Waiting'
import { useIsCompact } from '#/core/viewport'
import { describeTurnover, NOT_IN_PROFIT } from '#/finance/financeTotals'
import { ExpandableStatCard, ExpandableStatCardGroup } from './ExpandableStatCard'
import type { ManagerFigures } from './managerPeriod'
import type { BranchPeriod, BranchStaff } from './managerQueries'

const waiting = <Waiting label="Yuklanmoqda..." />
/**
 * All four panels come from the same module, so it is loaded once, whichever card is opened first.
 */
const SalesDetails = lateCard(async () => (await import('../details/panels')).SalesDetails, waiting)
const ExpensesDetails = lateCard(async () => (await import('../details/panels')).ExpensesDetails, waiting)
const ProfitDetails = lateCard(async () => (await import('../details/panels')).ProfitDetails, waiting)
const AttendanceDetails = lateCard(async () => (await import('../details/panels')).AttendanceDetails, waiting)

/**
 * The first three can each be undefined on their own. Each panel therefore checks for what it
 * needs itself, and an opened card has no details until that is there.
 */
type BranchStatCardsProps = {
  rows: BranchPeriod | undefined
  staff: BranchStaff | undefined
  figures: ManagerFigures | undefined
  /**
   * Counted by the caller and shown before the slash, as in "6 / 9" with nine on the staff. It is
   * not checked against the staff here.
   */
  uniqueWorkers: number
  /** The period's first day. */
  from: DayKey
  /** Stands in each card until there are figures. */
  missing: string
}

export function BranchStatCards({ rows, staff, figures, uniqueWorkers, from, missing }: BranchStatCardsProps) {
  // Compared with undefined and not just tested for truth: an amount of 0 is a figure and must not
  // turn into `missing`.
  const som = (amount: number | undefined) => (amount === undefined ? missing : `${formatUz(amount)} so'm`)
  // Undefined while the staff is not known, but 0 for a branch with nobody in it, which is shown
  // as "0".
  const totalStaff = staff?.length
  // Four to a row, they need no leader: all are in sight at once.
  const isCompact = useIsCompact()
  // On a compact screen the first and the last card take a whole row, and the six between them
  // fill three rows of two. An opened card takes a whole row too, and the dense flow lets later
  // cards fill the gap: with "Xarajatlar" open, "Sof foyda" moves up beside "Daromad". Each `id`
  // must be unique in the group, since it alone tells which card is open. `renderDetails` is a
  // function so that a panel is built only while its card is open.
  return (
    <ExpandableStatCardGroup>
      <div className="grid grid-flow-dense grid-cols-2 gap-2 lg:grid-cols-4">
        <ExpandableStatCard
          id="jami-savdo"
          title="Jami savdo"
          value={som(figures?.jamiSavdo)}
          trend={describeTurnover(from)}
          icon={ShoppingBag}
          isMain={isCompact}
          renderDetails={() => rows && <SalesDetails sales={rows.sales} />}
        />
        <StatCard title="Daromad" value={som(figures?.daromad)} icon={Wallet} color="success" />
        <ExpandableStatCard
          id="xarajatlar"
          title="Xarajatlar"
          value={som(figures?.xarajat)}
          icon={ReceiptText}
          color="destructive"
          renderDetails={() => rows && <ExpensesDetails expenses={rows.expenses} />}
        />
        <ExpandableStatCard
          id="sof-foyda"
          title="Sof foyda"
          value={som(figures?.sofFoyda)}
          trend={NOT_IN_PROFIT}
          icon={TrendingUp}
          color="success"
          renderDetails={() =>
            figures && (
              <ProfitDetails income={figures.daromad} expense={figures.xarajat} profit={figures.sofFoyda} taken={figures.jamiSavdo} />
            )
          }
        />
        <StatCard title="Qora kassa" value={som(figures?.qoraKassa)} icon={Vault} color="warning" />
        <StatCard title="Ikkinchi kassa" value={som(figures?.uygaPul)} icon={Landmark} />
        <StatCard title="Jami xodimlar" value={totalStaff === undefined ? missing : String(totalStaff)} icon={Users} />
        <ExpandableStatCard
          id="davomat"
          title="Davomat"
          value={totalStaff === undefined ? missing : `${uniqueWorkers} / ${totalStaff}`}
          icon={CalendarCheck}
          isWide={isCompact}
          color="success"
          renderDetails={() => rows && staff && <AttendanceDetails attendance={rows.attendance} staff={staff} />}
        />
      </div>
    </ExpandableStatCardGroup>
  )
}
