import { queryKeys } from './queryKeys'
import { useRealtimeTable } from './useRealtimeTable'

// Never run: compiling it is the test. A `@ts-expect-error` fails when its line compiles.

export function useRightFeeds() {
  useRealtimeTable('sales', [])
  useRealtimeTable('sales', [queryKeys.cashLedger()])
  useRealtimeTable('customer_returns', [queryKeys.customerReturns()], { filter: 'branch_id=eq.1' })
}

export function useWrongFeeds() {
  // @ts-expect-error no read belongs to the table, so its changes would refresh nothing
  useRealtimeTable('customer_returns', [])
}
