import { useEffect } from 'react'

const NOT_TYPED_INTO = ['hidden', 'checkbox', 'radio', 'submit', 'button', 'reset', 'image', 'file']

/** The keyboard is up by then, so the field ends in the middle of what is left of the screen. */
const SCROLL_DELAY_MS = 250

/**
 * Enter leads through the fields of a dialog, and from the last one closes the keyboard.
 * A field with the attribute `data-hint-fixed` keeps its own word on the Enter key.
 */
export function useFormEnterNavigation(container: HTMLElement | null): void {
  useEffect(() => {
    if (!container) return
    let scrolling: ReturnType<typeof setTimeout>

    const onFocus = (field: EventTarget | null) => {
      if (!isTextField(field) || !container.contains(field)) return
      if (!('hintFixed' in field.dataset)) field.enterKeyHint = nextField(container, field) ? 'next' : 'done'
      clearTimeout(scrolling)
      scrolling = setTimeout(() => scrollToField(field, 'center'), SCROLL_DELAY_MS)
    }
    const onFocusIn = (event: FocusEvent) => onFocus(event.target)

    // On the document, so that a field which uses Enter itself comes first and can claim the key.
    const onKeyDown = (event: KeyboardEvent) => {
      const field = event.target
      if (event.key !== 'Enter' || event.defaultPrevented || event.isComposing) return
      if (!(field instanceof HTMLInputElement) || !isTextField(field) || !container.contains(field)) return
      event.preventDefault()
      const next = nextField(container, field)
      if (!next) return field.blur()
      next.focus({ preventScroll: true })
      scrollToField(next, 'center')
    }

    onFocus(document.activeElement)
    document.addEventListener('focusin', onFocusIn)
    document.addEventListener('keydown', onKeyDown)
    return () => {
      clearTimeout(scrolling)
      document.removeEventListener('focusin', onFocusIn)
      document.removeEventListener('keydown', onKeyDown)
    }
  }, [container])
}

type TextField = HTMLInputElement | HTMLTextAreaElement

export function isTextField(element: unknown): element is TextField {
  if (element instanceof HTMLTextAreaElement) return true
  return element instanceof HTMLInputElement && !NOT_TYPED_INTO.includes(element.type)
}

function nextField(container: HTMLElement, field: TextField): TextField | undefined {
  const fields = [...container.querySelectorAll('input, textarea')].filter(
    (element): element is TextField =>
      isTextField(element) && !element.disabled && !element.readOnly && element.getClientRects().length > 0,
  )
  return fields[fields.indexOf(field) + 1]
}

export function scrollToField(field: Element, block: ScrollLogicalPosition) {
  const calm = matchMedia('(prefers-reduced-motion: reduce)').matches
  field.scrollIntoView({ block, behavior: calm ? 'auto' : 'smooth' })
}
