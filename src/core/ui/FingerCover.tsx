import { useLayoutEffect } from 'react'

/** The second of two quick taps comes sooner. */
const DOUBLE_TAP_MS = 300
/** Who looks again before he taps takes longer. */
const PAUSE_MS = 600
/** A finger that moves this far scrolls. After 8 px Chrome looks what lies below it: by then the cover must be gone. */
const SWIPE_PX = 6
/** Buttons that pay, store or delete, but not those of a dialog below another one. */
const ANSWERS = ':is(.dialog-footer, [role=alertdialog] button):not([aria-hidden] *)'
const SCROLLERS = '[role$=dialog] :is(.dialog-panel, .overflow-y-auto):not([aria-hidden] *)'

let lastPress: PointerEvent | undefined
globalThis.addEventListener?.('pointerdown', (press) => (lastPress = press), { capture: true })

/**
 * Stands in whatever opens above the page. When that opens or closes, another button may come to lie under the finger, and the second of two
 * quick taps would press it unread. So an unseen cover lies there for a moment; over an answer until the finger has paused. Who moves on to
 * what he sees is heard at once.
 */
export function FingerCover() {
  useLayoutEffect(() => {
    coverFinger()
    return coverFinger
  }, [])
  return null
}

/** For what opens or closes outside of React. */
export function coverFinger() {
  if (!lastPress) return
  const cover = document.createElement('div')
  cover.className = 'finger-cover'
  cover.style.translate = `${lastPress.clientX}px ${lastPress.clientY}px`
  document.body.append(cover)
  const pause = cover.animate([], PAUSE_MS)
  pause.onfinish = () => cover.remove()
  cover.animate([], DOUBLE_TAP_MS).onfinish = () => liesOverAnswer(cover) || cover.remove()
  // What has begun above the dialog does not scroll it: the first turn of a wheel, and on an iPhone a whole swipe.
  const scroller = () => [...document.querySelectorAll(SCROLLERS)].find((one) => one.scrollHeight > one.clientHeight)
  cover.onwheel = ({ deltaY }) => {
    scroller()?.scrollBy(0, deltaY)
    cover.remove()
  }
  cover.onmousedown = (press) => press.preventDefault() // or the field below would lose the focus
  // A finger may shake, or stay until the cover is gone: what has begun here still taps nothing below, and the keyboard stays.
  cover.ontouchend = (end) => {
    if (end.cancelable) end.preventDefault()
  }
  cover.onpointerdown = (press) => {
    press.stopPropagation() // or the dialog below would take it for a tap beside it, and close
    if (liesOverAnswer(cover)) pause.currentTime = 0
    const start = (scroller()?.scrollTop ?? 0) + press.clientY
    cover.ontouchmove = ({ touches }) => touches[0] && scroller()?.scrollTo(0, start - touches[0].clientY)
    cover.onpointermove = ({ clientY }) => Math.abs(clientY - press.clientY) > SWIPE_PX && cover.remove()
  }
}

function liesOverAnswer(cover: Element): boolean {
  const { left, right, top, bottom } = cover.getBoundingClientRect()
  return [...document.querySelectorAll(ANSWERS)].some((answer) => {
    const place = answer.getBoundingClientRect()
    return place.left < right && place.right > left && place.top < bottom && place.bottom > top
  })
}
