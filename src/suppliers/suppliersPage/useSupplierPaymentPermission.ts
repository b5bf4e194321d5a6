import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query'
import { withTimeout } from '#/core/backend/requests'
import { useAuth } from '#/core/session/useAuth'
import { allowedPaymentBranches, allowedPaymentSources, getSupplierPaymentPermission, type PaymentSource } from '#/sales/paymentPermissions'

type Payer = { isDirector: boolean; ownBranchId: string | null; enabled?: boolean }

const permissionQuery = (userId: string) =>
  queryOptions({
    queryKey: ['supplierPaymentPermission', userId],
    queryFn: () => withTimeout(getSupplierPaymentPermission(userId)),
    staleTime: 0,
    gcTime: 0,
  })

/** From which money the signed-in user may pay distributors. The director's right is in no table: he may everything. */
export function useSupplierPaymentPermission({ isDirector, ownBranchId, enabled = true }: Payer) {
  const client = useQueryClient()
  const { user } = useAuth()
  const stored = permissionQuery(user?.id ?? '')
  const query = useQuery({ ...stored, enabled: enabled && !isDirector && user !== null })
  const permission = query.data ?? null

  /** Reads the right anew: it may have been taken away since the form was opened. Throws when it cannot be read. */
  async function verify(source: PaymentSource, branchId: string | null): Promise<boolean> {
    if (isDirector) return true
    const fresh = await client.fetchQuery({ ...stored, retry: false })
    if (!allowedPaymentSources(fresh, false).includes(source)) return false
    if (source === 'director') return true
    const branches = allowedPaymentBranches(fresh, false, ownBranchId)
    return branchId !== null && (branches === null || branches.includes(branchId))
  }

  return {
    query,
    isKnown: isDirector || query.isSuccess,
    allowedSources: allowedPaymentSources(permission, isDirector),
    /** Null: any branch. */
    allowedBranchIds: allowedPaymentBranches(permission, isDirector, ownBranchId),
    verify,
  }
}
