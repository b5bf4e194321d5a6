import { useEffect } from 'react'
import { scrollToField } from './followFields'

/**
 * Leads to the first field that a check has refused, and again each time the form is sent with it. A complaint that comes while
 * somebody types leaves him where he is.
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
    if (window.event?.type !== 'input') show()
    form?.addEventListener('submit', show)
    return () => form?.removeEventListener('submit', show)
  }, [id, isRefused])
}
