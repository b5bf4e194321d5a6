import { SMALLEST_KEYBOARD } from '#/core/ui/useKeyboardInset'

const NOT_TYPED_INTO = ['hidden', 'checkbox', 'radio', 'submit', 'button', 'reset', 'image', 'file']

type TextField = HTMLInputElement | HTMLTextAreaElement

/** What differs between a dialog and a form on a page. */
export type FieldRules = {
  /** Selector of the fields that Enter leads to. */
  fields: string
  /** The word on the Enter key was chosen for this field and stays. */
  hasOwnHint: (field: TextField) => boolean
  /** From the focus until the keyboard is up and the field can be brought into sight. */
  scrollDelayMs: number
  show: (field: Element) => void
  /** What Enter does in the last field. Without it the key keeps its usual meaning. */
  leaveLast?: (field: HTMLElement) => void
}

/** Enter leads from field to field, and the focused one stays in sight, until the answered function ends it. */
export function followFields(container: HTMLElement, rules: FieldRules): () => void {
  let scrolling: ReturnType<typeof setTimeout>
  let shown: Element | undefined

  const show = (field: Element) => {
    shown = field
    rules.show(field)
  }

  const usable = () =>
    [...container.querySelectorAll<HTMLElement>(rules.fields)].filter(
      (field) => !isPressedOnly(field) && !field.matches(':disabled, [readonly]') && field.getClientRects().length > 0,
    )

  const onFocus = (field: EventTarget | null) => {
    // Also when it goes elsewhere: a list that has just opened would be scrolled out of sight together with its field.
    clearTimeout(scrolling)
    if (shown) stopScrolling(shown)
    shown = undefined
    if (!(field instanceof HTMLElement) || !container.contains(field) || !field.matches(rules.fields) || isPressedOnly(field)) return
    if (isTextField(field) && !rules.hasOwnHint(field)) {
      field.enterKeyHint = usable().filter(isTextField).at(-1) === field ? 'done' : 'next'
    }
    scrolling = setTimeout(() => show(field), rules.scrollDelayMs)
  }
  const onFocusIn = (event: FocusEvent) => onFocus(event.target)

  const onKeyDown = (event: KeyboardEvent) => {
    const field = event.target
    if (event.key !== 'Enter' || event.defaultPrevented || event.isComposing) return
    if (!(field instanceof HTMLInputElement) || isPressedOnly(field) || !container.contains(field)) return
    const fields = usable()
    const next = fields[fields.indexOf(field) + 1]
    if (next || rules.leaveLast) event.preventDefault()
    if (!next) return rules.leaveLast?.(field)
    next.focus({ preventScroll: true })
    show(next)
  }

  // A field that had the focus before the keyboard came must not lie behind it.
  const view = window.visualViewport
  let height = view?.height ?? 0
  const onResize = () => {
    const lost = height - (view?.height ?? 0)
    height -= lost
    if (lost > SMALLEST_KEYBOARD) onFocus(document.activeElement)
  }

  onFocus(document.activeElement)
  view?.addEventListener('resize', onResize)
  // On the document, so that a field which uses Enter itself comes first and can claim the key.
  document.addEventListener('focusin', onFocusIn)
  document.addEventListener('keydown', onKeyDown)
  return () => {
    clearTimeout(scrolling)
    view?.removeEventListener('resize', onResize)
    document.removeEventListener('focusin', onFocusIn)
    document.removeEventListener('keydown', onKeyDown)
  }
}

/** Ends a smooth scroll where it is. The browser takes no notice of a scroll that changes nothing, so there are two. */
function stopScrolling(field: Element): void {
  for (let box = field.parentElement; box; box = box.parentElement) {
    const { scrollTop } = box
    if (box.scrollHeight <= box.clientHeight) continue
    box.scrollTo({ top: scrollTop > 0 ? scrollTop - 1 : 1, behavior: 'instant' })
    box.scrollTo({ top: scrollTop, behavior: 'instant' })
  }
}

export function scrollToField(field: Element, block: ScrollLogicalPosition) {
  const calm = matchMedia('(prefers-reduced-motion: reduce)').matches
  field.scrollIntoView({ block, behavior: calm ? 'auto' : 'smooth' })
}

const isPressedOnly = (field: Element) => field instanceof HTMLInputElement && NOT_TYPED_INTO.includes(field.type)

const isTextField = (field: Element): field is TextField =>
  field instanceof HTMLTextAreaElement || (field instanceof HTMLInputElement && !isPressedOnly(field))
