import { useQueryClient } from '@tanstack/react-query'

const MONEY_HEADS = [
  'dashboard',
  'cash_ledger',
  'cash_ledger_balances',
  'daily-report-details',
  'daily-report-sales',
  'mgr-debts',
  'my-debts',
  'branch-assets',
  'branch-asset',
]

/** For actions that move money outside sales and expenses: all figures on screen are read again, those of the problems centre too. */
export function useInvalidateDashboards(): () => Promise<void> {
  const client = useQueryClient()
  return async () => {
    await Promise.all(MONEY_HEADS.map((head) => client.invalidateQueries({ queryKey: [head] })))
  }
}
