import { useQueryClient } from '@tanstack/react-query'
import { refreshHeads } from './queryKeys'

/** For actions that move money outside sales and expenses: all figures on screen are read again, those of the problems centre too. */
export function useInvalidateDashboards(): () => Promise<void> {
  const client = useQueryClient()
  return () =>
    refreshHeads(
      client,
      'dashboard',
      'cash_ledger',
      'cash_ledger_balances',
      'daily-report-details',
      'daily-report-sales',
      'mgr-debts',
      'my-debts',
      'branch-assets',
      'branch-asset',
    )
}
