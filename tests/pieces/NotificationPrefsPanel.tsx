import { useProfilesLite } from '#/core/query/referenceData'
import { NotificationPrefsPanel as Panel } from '#/messaging/NotificationPrefsPanel'

/** For the manager of the pharmacy. */
export function NotificationPrefsPanel() {
  const manager = useProfilesLite().data?.find(({ role }) => role === 'menejer')
  return manager?.user_id && <Panel user={{ user_id: manager.user_id }} />
}
