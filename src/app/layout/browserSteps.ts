import { closeTopOverlay, isOverlayOpen } from './closeTopOverlay'

// When a browser's back button closes a dialog, the browser has taken the step by then: it is taken back, and the router never hears of it.
// Below the first page of a tab there is no such step. So while something lies on that page, it stands one step higher, on a floor of the
// same address. Browsers count that step since the page was tapped, as it is when somebody opens a dialog.

/** The router numbers its steps from 0 (`idx`). One that it has not made itself has no number. */
type StepState = { idx?: number; isFloor?: boolean; isOnFloor?: boolean; receiptOverlay?: boolean } | null
type Step = { number: number; state: StepState; address: string }

const FIRST = 0
const FLOOR = -1
const numberOf = (state: StepState): number => (state?.isFloor ? FLOOR : (state?.idx ?? Number.NaN))

export const readStep = (): Step => ({
  number: numberOf(window.history.state),
  state: window.history.state,
  address: window.location.href,
})

/** `shown`: the step that the router shows. Answers what ends it. */
export function watchBrowserSteps(shown: { current: Step }): () => void {
  const { history } = window
  const go = history.go.bind(history)
  const push = history.pushState.bind(history)
  let returnsTo = Number.NaN
  let isOwnStep = false
  let hasFloor = false
  let isLeavingFloor = false
  let isLeavingPage = false

  // The application itself goes back by the router, and means it, also while a dialog is still closing.
  history.go = (steps) => {
    isOwnStep = true
    go(steps)
  }
  // The next page takes the place above the floor, or the way back would show the first one twice.
  history.pushState = (state: StepState, unused, address) => {
    const isNext = numberOf(history.state) === FIRST && numberOf(state) > FIRST
    if (!hasFloor || !isNext) return push(state, unused, address)
    hasFloor = false
    history.replaceState(state, unused, address)
    shown.current = readStep()
  }

  function layFloor() {
    const { state } = history
    hasFloor = true
    history.scrollRestoration = 'manual' // the way down must not move the page
    history.replaceState({ ...state, isFloor: true }, '')
    push({ ...state, isOnFloor: true }, '')
    history.scrollRestoration = 'auto'
  }

  /** The page stands on the lower step now, as it was on the higher one. */
  function becomeFloorless({ state, address }: Step) {
    hasFloor = false
    history.replaceState({ ...state, isFloor: undefined, isOnFloor: undefined }, '', address)
    history.scrollRestoration = 'auto'
  }

  function fitFloor() {
    if (isLeavingFloor) return
    if (numberOf(history.state) === FLOOR) becomeFloorless(shown.current) // a second press has undone the way up
    const { number, state } = readStep()
    if (number !== FIRST || state?.receiptOverlay) return
    hasFloor ||= state?.isOnFloor === true
    if (isOverlayOpen()) {
      isLeavingPage = false // he has stayed
      if (!hasFloor) layFloor()
      return
    }
    if (!hasFloor || isLeavingPage) return
    shown.current = readStep()
    isLeavingFloor = true
    go(-1)
  }

  function takeBack() {
    returnsTo = shown.current.number
    history.forward()
  }

  function onStep(event: PopStateEvent) {
    const number = numberOf(event.state)
    const isReturn = number === returnsTo
    const isBack = number < shown.current.number && !isOwnStep
    const wasLeavingFloor = isLeavingFloor
    returnsTo = Number.NaN
    isOwnStep = false
    isLeavingFloor = false

    if (wasLeavingFloor) {
      // Meanwhile the user may have gone on.
      if (shown.current.number > FIRST || isOverlayOpen()) takeBack()
      else becomeFloorless(shown.current)
    } else if (!isReturn) {
      if (isBack && closeTopOverlay()) takeBack()
      else if (number === FLOOR && shown.current.number === FIRST) {
        becomeFloorless(shown.current)
        go(-1)
      } else {
        if (number === FLOOR) becomeFloorless(readStep())
        setTimeout(fitFloor)
        return
      }
    }
    event.stopImmediatePropagation()
    if (isReturn) fitFloor()
  }

  // A step of the history would call off a reload, or the way to another site.
  const onLeave = () => {
    isLeavingPage = true
  }
  window.addEventListener('popstate', onStep)
  window.addEventListener('beforeunload', onLeave)
  const overlays = new MutationObserver(fitFloor)
  overlays.observe(document.body, { childList: true })
  fitFloor()
  return () => {
    history.go = go
    history.pushState = push
    window.removeEventListener('popstate', onStep)
    window.removeEventListener('beforeunload', onLeave)
    overlays.disconnect()
  }
}
