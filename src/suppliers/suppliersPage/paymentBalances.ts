import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import type { PaymentSource } from '#/sales/paymentPermissions'

export type PaymentBalances = Record<'branch' | 'click' | 'uyga', number | null>

const UNKNOWN: PaymentBalances = { branch: null, click: null, uyga: null }

/** What the branch has to pay with. Null is what nobody knows: then the backend alone decides. */
export async function fetchSupplierPaymentBalances(branchId: string): Promise<PaymentBalances> {
  try {
    const { data } = await withTimeout(backendClient.rpc('get_supplier_payment_balances', { _branch_id: branchId }).throwOnError())
    const answer = (data ?? {}) as Record<string, unknown>
    const read = (source: string) => (answer[source] == null ? null : Number(answer[source]))
    return { branch: read('branch'), click: read('click'), uyga: read('uyga') }
  } catch {
    return UNKNOWN
  }
}

export const paymentBalancesQuery = (branchId: string) =>
  queryOptions({
    queryKey: ['supplierPaymentBalances', branchId],
    queryFn: () => fetchSupplierPaymentBalances(branchId),
    staleTime: 0,
    gcTime: 0,
  })

/** What the chosen source holds; null is not known, or the director's own. */
export const fundsOf = (source: PaymentSource, balances: PaymentBalances = UNKNOWN): number | null =>
  source === 'director' ? null : balances[source]
