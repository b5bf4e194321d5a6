import { useEffect, useEffectEvent } from 'react'
import { onLifecycle } from '#/core/lifecycle/lifecycle'

/** Reads at first and whenever the user comes back, perhaps from the phone's settings. */
export function useReadAtResume(read: () => void): void {
  const readNow = useEffectEvent(read)
  useEffect(() => {
    readNow()
    return onLifecycle((event) => event === 'resume' && readNow())
  }, [])
}
