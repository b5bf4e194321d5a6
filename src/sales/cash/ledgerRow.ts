import { type CashLedgerEntry, fmtSom, ledgerCategoryEmoji, ledgerCategoryLabel } from '../secondCash'

export type NamesById = ReadonlyMap<string, string>
export type LedgerRowNames = { names?: NamesById; branchNames?: NamesById; showBranch?: boolean }

const tashkentTime = new Intl.DateTimeFormat('en-GB', { timeZone: 'Asia/Tashkent', hour: '2-digit', minute: '2-digit' })

/** The words of one movement in a list. */
export function describeLedgerRow(row: CashLedgerEntry, { names, branchNames, showBranch }: LedgerRowNames = {}) {
  const isIncoming = row.direction === 'in'
  const isReversal = Boolean(row.reversal_of_id)
  const details = [
    tashkentTime.format(new Date(row.occurred_at)),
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
