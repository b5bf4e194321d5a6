import type { ChangeEvent } from 'react'

type Edit = { text: string; caret: number }

/** What was typed, without the signs that only group it. */
const significant = (text: string) => text.replace(/[^\d.+]/g, '')

/**
 * What an edit leaves in a field that groups its digits, and where the caret goes: it stays between the same two digits,
 * however the groups around it move.
 */
export function maskEdit(before: string, edit: Edit, format: (typed: string) => string, deletesForward = false): Edit {
  const { text: typed, caret } = isOnlySeparatorDeleted(before, edit.text) ? deleteDigitBeside(edit, deletesForward) : edit
  const text = format(typed)
  // What was typed before a country code stands behind it now.
  const behind = typed.slice(caret).replace('+998', '')
  return { text, caret: caretBefore(text, significant(behind).length) }
}

/** The next grouping would put it back, and the key would seem dead. */
function isOnlySeparatorDeleted(before: string, typed: string): boolean {
  return typed.length === before.length - 1 && significant(typed) === significant(before)
}

function deleteDigitBeside({ text, caret }: Edit, forward: boolean): Edit {
  const at = forward ? caret : Math.max(0, caret - 1)
  return { text: text.slice(0, at) + text.slice(at + 1), caret: at }
}

/** The leftmost of the places with so many digits behind them, so that the next Backspace meets a digit. */
function caretBefore(text: string, digitsBehind: number): number {
  let caret = 0
  while (significant(text.slice(caret)).length > digitsBehind) caret++
  return caret
}

/** Masks the field that is being edited and answers its new text. A caret that is set here survives the next render. */
export function maskField(event: ChangeEvent<HTMLInputElement>, before: string, format: (typed: string) => string): string {
  const field = event.currentTarget
  const { inputType = '' } = event.nativeEvent as InputEvent
  // A number that is pasted or filled in without its separators is none with a separator deleted.
  const edited = inputType.startsWith('delete') ? before : ''
  const edit = { text: field.value, caret: field.selectionStart ?? field.value.length }
  const { text, caret } = maskEdit(edited, edit, format, inputType === 'deleteContentForward')
  if (field.value === text) return text
  field.value = text // the caret is at the end now; putting it there once more would cost a layout of the page
  if (caret < text.length) field.setSelectionRange(caret, caret)
  return text
}
