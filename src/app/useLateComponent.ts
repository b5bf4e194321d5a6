import { type ComponentType, useEffect, useState } from 'react'
import { scheduleIdle } from '#/core/idle'
import { onLifecycle } from '#/core/lifecycle/lifecycle'

type Loader<Props> = () => Promise<ComponentType<Props>>

/** For what works in the background: its code comes after the first screen, and again with the network if it could not load. */
export function useLateComponent<Props>(isNeeded: boolean, load: Loader<Props>): ComponentType<Props> | undefined {
  const [Loaded, setLoaded] = useState<ComponentType<Props>>()
  const isMissing = isNeeded && !Loaded
  useEffect(() => {
    if (!isMissing) return
    const loadWhenIdle = () =>
      scheduleIdle(() => {
        load().then(
          (component) => setLoaded(() => component),
          () => {},
        )
      })
    loadWhenIdle()
    return onLifecycle((event) => (event === 'online' || event === 'resume') && loadWhenIdle())
  }, [isMissing, load])
  return isNeeded ? Loaded : undefined
}
