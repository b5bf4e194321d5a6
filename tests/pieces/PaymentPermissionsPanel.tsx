import { useProfilesLite } from '#/core/query/referenceData'
import { PaymentPermissionsPanel as Panel } from '#/sales/PaymentPermissionsPanel'

/** For the manager of the pharmacy. */
export function PaymentPermissionsPanel() {
  const manager = useProfilesLite().data?.find(({ role }) => role === 'menejer')
  return manager?.user_id && <Panel user={{ user_id: manager.user_id }} />
}
