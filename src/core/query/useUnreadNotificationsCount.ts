import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { backendClient } from '#/core/backend/client'
import { useAuth } from '#/core/session/useAuth'
import { watchTable } from './changeFeed'
import { invalidateKeys } from './tableKeys'

export const unreadNotificationsQuery = (userId: string) =>
  queryOptions({
    queryKey: ['unread-notifications', userId],
    queryFn: async (): Promise<number> => {
      const { count } = await backendClient
        .from('notifications')
        .select('id', { count: 'exact', head: true })
        .eq('user_id', userId)
        .eq('is_read', false)
        .throwOnError()
      return count ?? 0
    },
  })

/** How many notifications the signed-in user has not read; 0 while nobody is signed in. */
export function useUnreadNotificationsCount(): number {
  const userId = useAuth().user?.id
  const client = useQueryClient()
  const { data } = useQuery({ ...unreadNotificationsQuery(userId ?? ''), enabled: userId !== undefined })

  useEffect(() => {
    if (!userId) return
    const keys = [unreadNotificationsQuery(userId).queryKey]
    const countAgain = () => invalidateKeys(client, keys)
    const feed = { table: 'notifications', filter: `user_id=eq.${userId}` } as const
    const stopWatching = watchTable(`notif-unread-${userId}`, feed, (change) => invalidateKeys(client, keys, change))
    window.addEventListener('notifications:changed', countAgain)
    return () => {
      stopWatching()
      window.removeEventListener('notifications:changed', countAgain)
    }
  }, [client, userId])

  return data ?? 0
}
