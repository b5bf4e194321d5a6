import { type ReactNode, useSyncExternalStore } from 'react'
import { createPortal } from 'react-dom'
import { createListeners } from '#/core/listeners'

/**
 * Above the page's header, and above the bottom menu: what stands there moves the page and its bars, and covers nothing of them.
 * Beside the page's title stands what can be done on it, where the screen is wide.
 */
type Place = 'top' | 'bottom' | 'title'

const places = new Map<Place, HTMLElement>()
const listeners = createListeners<void>('framePlace')

/** As `ref` of an element: the frame of the pages offers it for what components outside of the frame have to say. */
export const offerPlace = (name: Place) => (element: HTMLElement | null) => {
  if (!element) return
  places.set(name, element)
  listeners.notify()
  return () => {
    if (places.get(name) === element) places.delete(name)
    listeners.notify()
  }
}

type InFrameProps = {
  place: Place
  children: ReactNode
  /** Where there is no such place. */
  otherwise?: ReactNode
}

/** Shows its children in that place, as long as there is one. */
export function InFrame({ place, children, otherwise = null }: InFrameProps) {
  const element = useSyncExternalStore(listeners.subscribe, () => places.get(place))
  return element ? createPortal(children, element) : otherwise
}
