import { fmtSom } from '#/core/numberFormat'
import type { NamesById } from '#/core/query/referenceData'
import { tashkentTime } from '#/core/tashkent'
import { type CashLedgerEntry, ledgerCategoryEmoji, ledgerCategoryLabel } from '../secondCash'

export type LedgerRowNames = { names?: NamesById; branchNames?: NamesById; showBranch?: boolean }

/** The words of one movement in a list. */
export function describeLedgerRow(row: CashLedgerEntry, { names, branchNames, showBranch }: LedgerRowNames = {}) {
  const isIncoming = row.direction === 'in'
  const isReversal = Boolean(row.reversal_of_id)
  const details = [
    tashkentTime(row.occurred_at),
    row.txn_no,
    showBranch && row.branch_id && (branchNames?.get(row.branch_id) || 'Filial'),
    row.created_by && names?.get(row.created_by),
    row.doc_no && `№${row.doc_no}`,
  ]
  return {
    isIncoming,
    isReversal,
    title: `${ledgerCategoryEmoji(row.category)} ${isReversal ? 'Bekor qilindi — ' : ''}${ledgerCategoryLabel(row.category)}`,
    amount: `${isIncoming ? '+' : '−'}${fmtSom(row.amount)}`,
    detail: details.filter(Boolean).join(' · '),
    balance: `Balans: ${fmtSom(row.balance_before ?? 0)} → ${fmtSom(row.balance_after ?? 0)}`,
  }
}
