import { type PointerEvent, useRef, useState } from 'react'
import { SHEET_STATES, type SheetState } from './storedModules'

/** The finger must go farther than this, or the sheet stays as it is. */
const NEEDED_PX = 40
const MOST_PX = 160
/** The panel gives way a little, so that the finger feels it. */
const GIVE = 0.15
/** A hand that presses a mouse button trembles. */
const TREMBLE_PX = 4

/** The state to which a drag of so many pixels leads; upwards is negative. */
export function stateAfterDrag(state: SheetState, distance: number): SheetState {
  if (Math.abs(distance) <= NEEDED_PX) return state
  const next = SHEET_STATES.indexOf(state) + (distance < 0 ? 1 : -1)
  return SHEET_STATES[next] ?? state
}

/** Lets a bar be dragged up and down. `wasDragged` tells the click that ends a mouse's drag from a tap; a finger's drag ends in none. */
export function useSheetDrag(onRelease: (distance: number) => void) {
  const start = useRef<{ id: number; y: number } | null>(null)
  const hasMoved = useRef(false)
  const isMouse = useRef(false)
  const [distance, setDistance] = useState<number | null>(null)

  function release({ pointerId, clientY }: PointerEvent) {
    if (start.current?.id !== pointerId) return
    const dragged = clientY - start.current.y
    cancel()
    onRelease(dragged)
  }
  function cancel() {
    start.current = null
    setDistance(null)
  }

  return {
    isDragging: distance !== null,
    offset: Math.max(-MOST_PX, Math.min(MOST_PX, distance ?? 0)) * GIVE,
    /** A key's click has no pointer, and so no drag before it. */
    wasDragged: (click: { detail: number }) => click.detail > 0 && isMouse.current && hasMoved.current,
    handlers: {
      onPointerDown: ({ pointerId, pointerType, clientY, button, isPrimary }: PointerEvent) => {
        if (button !== 0 || !isPrimary) return
        start.current = { id: pointerId, y: clientY }
        hasMoved.current = false
        isMouse.current = pointerType === 'mouse'
      },
      onPointerMove: ({ pointerId, clientY }: PointerEvent) => {
        if (start.current?.id !== pointerId) return
        const moved = clientY - start.current.y
        if (Math.abs(moved) > TREMBLE_PX) hasMoved.current = true
        if (hasMoved.current) setDistance(moved)
      },
      onPointerUp: release,
      // A mouse that leaves the bar lets it go.
      onPointerLeave: release,
      onPointerCancel: cancel,
    },
  }
}
