import { isTextField, scrollToField } from '#/core/ui/useFormEnterNavigation'

/** The keyboard is up by then. */
const SCROLL_DELAY_MS = 280
/** A form that opens with a field in focus must not jump. */
const QUIET_START_MS = 400
const SCROLL_PAUSE_MS = 350

const isSelect = (element: Element) => element.matches('select:not([aria-hidden]), [role="combobox"]')

function usableFields(container: HTMLElement, isMeant: (element: Element) => boolean): HTMLElement[] {
  return [...container.querySelectorAll<HTMLElement>('input, textarea, select, [role="combobox"]')].filter(
    (element) => isMeant(element) && !element.matches(':disabled, [readonly]') && element.getClientRects().length > 0,
  )
}

/** Keeps the focused field in sight and leads from field to field on Enter, until the answered function ends it. */
export function followFields(container: HTMLElement): () => void {
  const startedAt = performance.now()
  let scrolledAt = Number.NEGATIVE_INFINITY
  let scrolling: ReturnType<typeof setTimeout>

  const show = (field: Element) => {
    if (isWellInSight(field) || performance.now() - scrolledAt < SCROLL_PAUSE_MS) return
    scrolledAt = performance.now()
    scrollToField(field, 'nearest')
  }

  const onFocusIn = ({ target: field }: FocusEvent) => {
    if (!(field instanceof HTMLElement)) return
    if (isTextField(field) && !field.hasAttribute('enterkeyhint')) {
      field.enterKeyHint = usableFields(container, isTextField).at(-1) === field ? 'done' : 'next'
    }
    if (performance.now() - startedAt < QUIET_START_MS) return
    clearTimeout(scrolling)
    if (isTextField(field) || isSelect(field) || field.isContentEditable) scrolling = setTimeout(() => show(field), SCROLL_DELAY_MS)
  }

  const onKeyDown = (event: KeyboardEvent) => {
    const field = event.target
    if (event.key !== 'Enter' || event.defaultPrevented || event.isComposing) return
    if (!(field instanceof HTMLInputElement) || !isTextField(field)) return
    const fields = usableFields(container, (element) => isTextField(element) || isSelect(element))
    const next = fields[fields.indexOf(field) + 1]
    if (!next) return
    event.preventDefault()
    next.focus({ preventScroll: true })
    show(next)
  }

  container.addEventListener('focusin', onFocusIn)
  container.addEventListener('keydown', onKeyDown)
  return () => {
    clearTimeout(scrolling)
    container.removeEventListener('focusin', onFocusIn)
    container.removeEventListener('keydown', onKeyDown)
  }
}

/** Not at the upper edge, and high enough to stay visible when the keyboard's suggestions appear. */
function isWellInSight(field: Element): boolean {
  const { top, bottom } = field.getBoundingClientRect()
  const height = window.visualViewport?.height ?? window.innerHeight
  return top > 16 && bottom < 0.65 * height
}
