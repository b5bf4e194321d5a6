import { useEffect } from 'react'
import { scrollToField } from './followFields'

/**
 * Leads to the first field that a check has refused, and again each time the form is sent with it. A complaint that comes while
 * somebody types or chooses leaves him where he is: the backend may tell of a taken login when he is three fields further.
 */
export function useShowRefused(id: string, isRefused: boolean): void {
  useEffect(() => {
    const field = document.getElementById(id)
    if (!isRefused || !field) return
    const form = field.closest('form, [role="dialog"]')
    const show = () => {
      const first = form?.querySelector<HTMLElement>('[aria-invalid="true"]') ?? field
      first.focus({ preventScroll: true })
      scrollToField(first, 'center')
    }
    if (isPressed() || !isAtWork()) show()
    form?.addEventListener('submit', show)
    return () => form?.removeEventListener('submit', show)
  }, [id, isRefused])
}

const isPressed = () => ['submit', 'click'].includes(window.event?.type ?? '')

const isAtWork = () => document.activeElement?.matches('input, textarea, [role="combobox"], [role="listbox"], [role="option"]') === true
