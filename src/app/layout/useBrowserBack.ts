import { Capacitor } from '@capacitor/core'
import { useEffect, useLayoutEffect, useRef } from 'react'
import { useLocation } from 'react-router'
import { readStep, watchBrowserSteps } from './browserSteps'

/** A browser's back button closes what lies on top, too. */
export function useBrowserBack() {
  const location = useLocation()
  const shown = useRef(readStep())
  useEffect(() => {
    shown.current = readStep()
  }, [location])

  // In this phase a component comes before those around it, so this hears of a step before the router does.
  useLayoutEffect(() => {
    if (!Capacitor.isNativePlatform()) return watchBrowserSteps(shown)
  }, [])
}
