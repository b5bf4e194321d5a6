import { Capacitor } from '@capacitor/core'
import { useEffect, useLayoutEffect, useRef } from 'react'
import { useLocation } from 'react-router'
import { closeTopOverlay } from './closeTopOverlay'

/** The router numbers its steps. One that it has not made itself has no number. */
const stepOf = (state: { idx?: number } | null): number => state?.idx ?? Number.NaN

/** A browser's back button closes what lies on top, too. The browser has taken the step by then: it is taken back, and the router never hears of it. */
export function useBrowserBack() {
  const location = useLocation()
  const shown = useRef(Number.NaN)
  useEffect(() => {
    shown.current = stepOf(window.history.state)
  }, [location])

  // In this phase a component comes before those around it, so this hears of a step before the router does.
  useLayoutEffect(() => {
    if (Capacitor.isNativePlatform()) return
    let returnsTo = Number.NaN
    let isOwnStep = false
    // The application itself goes back by the router, and means it, also while a dialog is still closing.
    const { history } = window
    const go = history.go.bind(history)
    history.go = (steps) => {
      isOwnStep = true
      go(steps)
    }

    function onStep(event: PopStateEvent) {
      const step = stepOf(event.state)
      const isReturn = step === returnsTo
      const isBack = step < shown.current && !isOwnStep
      returnsTo = Number.NaN
      isOwnStep = false
      if (!isReturn && !(isBack && closeTopOverlay())) return
      event.stopImmediatePropagation()
      if (isReturn) return
      returnsTo = shown.current
      history.forward()
    }
    window.addEventListener('popstate', onStep)
    return () => {
      history.go = go
      window.removeEventListener('popstate', onStep)
    }
  }, [])
}
