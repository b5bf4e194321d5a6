import { type ComponentType, useEffect, useState } from 'react'
import { scheduleIdle } from '#/core/idle'
import { afterFigures } from '#/core/lateCode'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { isAndroidApp } from '#/device/platform'

/** The Android application has all its code with it, and needs what follows the phone at once. */
const whenFree = (work: () => void) => (isAndroidApp() ? scheduleIdle(work) : afterFigures(work))

type Loader<Props> = () => Promise<ComponentType<Props>>

/** For what works in the background: its code comes after the first screen, and again with the network if it could not load. */
export function useLateComponent<Props>(isNeeded: boolean, load: Loader<Props>): ComponentType<Props> | undefined {
  const [Loaded, setLoaded] = useState<ComponentType<Props>>()
  const isMissing = isNeeded && !Loaded
  useEffect(() => {
    if (!isMissing) return
    const loadWhenIdle = () =>
      whenFree(() => {
        load().then(
          (component) => setLoaded(() => component),
          () => {},
        )
      })
    loadWhenIdle()
    return onLifecycle((event) => event === 'online' && loadWhenIdle())
  }, [isMissing, load])
  return isNeeded ? Loaded : undefined
}
