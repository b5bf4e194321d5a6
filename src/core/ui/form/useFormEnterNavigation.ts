import { useEffect } from 'react'
import { type FieldRules, followFields, scrollToField } from './followFields'

const DIALOG_RULES: FieldRules = {
  fields: 'input, textarea',
  hasOwnHint: (field) => 'hintFixed' in field.dataset,
  scrollDelayMs: 250,
  show: (field) => scrollToField(field, 'center'),
  leaveLast: (field) => field.blur(),
}

/**
 * Enter leads through the fields of a dialog, and from the last one closes the keyboard.
 * A field with the attribute `data-hint-fixed` keeps its own word on the Enter key.
 */
export function useFormEnterNavigation(container: HTMLElement | null): void {
  useEffect(() => (container ? followFields(container, DIALOG_RULES) : undefined), [container])
}
