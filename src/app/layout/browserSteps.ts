import { closeTopOverlay, isOverlayOpen } from './closeTopOverlay'

// When a browser's back button closes a dialog, the browser has taken the step by then: it is taken back, and the router never hears of it.
// Below the first page of a tab there is no such step. So from its first dialog on, that page stands one step higher, on a floor of the same
// address. Browsers count that step since the page was tapped, as it is when somebody opens a dialog. Who goes back with nothing open is led on
// from the floor. Only where nothing lies behind it, in a tab that a link has opened, does he have to press once more.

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
  /** The step to which the browser is on its way again, after its back button has closed something. */
  let returnsTo = Number.NaN
  let isOwnStep = false
  /** The step's own mark is lost when the page replaces its address. */
  let hasFloor = false

  // The application itself goes back by the router, and means it, also while a dialog is still closing.
  history.go = (steps) => {
    isOwnStep = true
    go(steps)
  }

  function layFloor() {
    if (numberOf(history.state) === FLOOR) leaveFloor(shown.current) // a second press has undone the way up
    const { number, state } = readStep()
    hasFloor ||= state?.isOnFloor === true
    if (hasFloor || number !== FIRST || state?.receiptOverlay || !isOverlayOpen()) return
    hasFloor = true
    history.scrollRestoration = 'manual' // the way down must not move the page
    history.replaceState({ ...state, isFloor: true }, '')
    history.pushState({ ...state, isOnFloor: true }, '')
    history.scrollRestoration = 'auto'
  }

  /** The page stands on the lower step now, as it was on the higher one. */
  function leaveFloor({ state, address }: Step) {
    hasFloor = false
    history.replaceState({ ...state, isFloor: undefined, isOnFloor: undefined }, '', address)
    history.scrollRestoration = 'auto'
  }

  function onStep(event: PopStateEvent) {
    const number = numberOf(event.state)
    const isWayUp = number === returnsTo
    const isBack = number < shown.current.number && !isOwnStep
    returnsTo = Number.NaN
    isOwnStep = false
    const hideFromRouter = () => event.stopImmediatePropagation()

    if (isWayUp) return hideFromRouter()
    if (isBack && closeTopOverlay()) {
      hideFromRouter()
      returnsTo = shown.current.number
      return history.forward()
    }
    if (number === FLOOR && shown.current.number === FIRST) {
      hideFromRouter()
      leaveFloor(shown.current)
      return go(-1)
    }
    if (number === FLOOR) leaveFloor(readStep())
    shown.current = readStep() // the next press may come before the page has followed
  }

  window.addEventListener('popstate', onStep)
  const overlays = new MutationObserver(layFloor)
  overlays.observe(document.body, { childList: true })
  return () => {
    history.go = go
    window.removeEventListener('popstate', onStep)
    overlays.disconnect()
  }
}
