import { isDirector } from './roles'
import { useAuth } from './useAuth'

/** Whether the user may pay somebody, settle his debts and correct both: nobody but a director decides about his own money. */
export function useDecidesFor(): (userId: string) => boolean {
  const { user, profile } = useAuth()
  return (userId) => isDirector(profile?.role) || userId !== user?.id
}
