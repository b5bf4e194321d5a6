import { useSyncExternalStore } from 'react'
import { isOnline, subscribeOnline } from './online'

export function useOnlineStatus(): boolean {
  return useSyncExternalStore(subscribeOnline, isOnline)
}
