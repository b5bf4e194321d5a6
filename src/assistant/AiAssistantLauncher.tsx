import { toRole } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { AiAssistantPanel } from './panel/AiAssistantPanel'

/** The assistant answers the director alone. */
export function AiAssistantLauncher() {
  const { profile } = useAuth()
  if (toRole(profile?.role) !== 'direktor') return null
  return <AiAssistantPanel name={profile?.ism?.trim().split(/\s+/)[0] ?? ''} />
}
