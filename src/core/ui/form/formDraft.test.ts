/*
 * Drives the draft of a form through fake time and the browser's `localStorage`. Forms opened
 * under one key share nothing but that storage, so a second `openForm` shows what the first one
 * really stored. The account is read when a draft is created, so a user must be signed in before a
 * form opens.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { deleteOwnTexts } from '#/core/backend/storedSession'
import { createFormDraft } from './formDraft'

const signIn = (id: string) => localStorage.setItem('sb-local-auth-token', JSON.stringify({ user: { id } }))

const EMPTY = { amount: '', note: '' }

/** A form that has just opened; `toasts` counts the news of a first save. */
function openForm(formKey = 'expense_new', values: Record<string, unknown> = EMPTY) {
  const onFirstSave = vi.fn()
  const draft = createFormDraft(formKey, onFirstSave)
  draft.refresh()
  // The first values become the baseline `untouched`; a form that still holds them starts no
  // timer.
  draft.setValues(values)
  return Object.assign(draft, { toasts: onFirstSave.mock.calls })
}

function typeAndRest(draft: ReturnType<typeof openForm>, amount: string) {
  draft.setValues({ ...EMPTY, amount })
  vi.advanceTimersByTime(500)
}

beforeEach(() => {
  localStorage.clear()
  signIn('ali')
  vi.useFakeTimers()
  return () => vi.useRealTimers()
})

test('what is typed is stored after half a second, announced once, and offered to the next opening', () => {
  const form = openForm()
  form.setValues({ ...EMPTY, amount: '5' })
  vi.advanceTimersByTime(499)
  expect(form.getState().lastSaved).toBeNull()
  vi.advanceTimersByTime(1)
  // The second save finds `lastSaved` set, so it stores again without calling `onFirstSave`.
  typeAndRest(form, '50')
  expect(form.toasts).toHaveLength(1)
  expect(form.wouldLoseEntries()).toBe(true)

  const next = openForm()
  expect(next.getState().hasDraft).toBe(true)
  expect(next.get()).toEqual({ ...EMPTY, amount: '50' })
})

// Three different reasons for no timer: the text equals the baseline, 0 and a blank string are no
// content, and names with `__` are left out of the check.
test.each([
  ['opened and left alone', { ...EMPTY, isCash: true }, { ...EMPTY, isCash: true }],
  ['blanks and zeros', EMPTY, { amount: 0, note: ' ' }],
  ['a day that the form keeps with its blanks', EMPTY, { ...EMPTY, __day: '2026-12-31' }],
])('%s: nothing is stored', (_name, initial, values) => {
  const form = openForm('expense_new', initial)
  form.setValues({ ...values })
  vi.advanceTimersByTime(1000)
  expect(form.get()).toBeNull()
})

test('a draft is gone after a day', () => {
  typeAndRest(openForm(), '50')
  // An age equal to the limit still counts as fresh; one millisecond more makes `read` remove the
  // entry, not merely hide it.
  vi.advanceTimersByTime(24 * 3_600_000)
  expect(openForm().getState().hasDraft).toBe(true)
  vi.advanceTimersByTime(1)
  expect(openForm().getState().hasDraft).toBe(false)
  expect(Object.keys(localStorage)).toEqual(['sb-local-auth-token'])
})

test('each user finds only his own draft, and a sign-out leaves none of his, not even of what was being typed', () => {
  typeAndRest(openForm(), '50')
  signIn('vali')
  const form = openForm()
  expect(form.getState().hasDraft).toBe(false)
  form.setValues({ ...EMPTY, amount: '70' })
  localStorage.removeItem('sb-local-auth-token')
  deleteOwnTexts('vali')
  // The timer still runs, so this does reach `save`, which stops because the account is no longer
  // the one the draft was created for.
  form.saveNow()
  expect(Object.keys(localStorage)).toEqual(['form_draft_ali_expense_new'])
})

test('a draft of the older layout becomes the own one of the user who opens the form', () => {
  localStorage.setItem('form_draft_expense_new', JSON.stringify({ amount: '9', __savedAt: new Date() }))
  expect(openForm().get()).toEqual({ amount: '9' })
  expect(Object.keys(localStorage)).not.toContain('form_draft_expense_new')
})

test('coming back to the form does not offer what it shows already', () => {
  const form = openForm()
  typeAndRest(form, '50')
  // The stored draft equals what the form holds, so `recheck` offers nothing.
  form.recheck()
  expect(form.getState().hasDraft).toBe(false)
  form.setValues(EMPTY) // a dialog closes and empties its fields
  // `recheck` would still be silent here, because the stored text equals `written`. `refresh`
  // offers without comparing.
  form.refresh()
  expect(form.getState().hasDraft).toBe(true)
})

test('an accepted draft outlives values that the form set itself, and the next record has drafts again', () => {
  typeAndRest(openForm(), '50')
  const form = openForm()
  // The branch is a number above 0 and so counts as content. As a draft is on offer, it is stored
  // under the key for what is typed beside it, which `accept` then removes.
  form.setValues({ ...EMPTY, branch: 7 })
  vi.advanceTimersByTime(500)
  form.accept()
  form.recheck()
  expect(form.getState().hasDraft).toBe(false)
  expect(form.get()).toEqual({ ...EMPTY, amount: '50' })
  expect(openForm().get()).toEqual({ ...EMPTY, amount: '50' })

  typeAndRest(form, '55') // the application may be closed a second time
  expect(openForm().get()).toEqual({ ...EMPTY, amount: '55' })
  // The one call came from the branch that was stored before `accept`.
  expect(form.toasts).toHaveLength(1)

  form.clear()
  expect(openForm().getState().hasDraft).toBe(false)
  typeAndRest(form, '60')
  expect(openForm().get()).toEqual({ ...EMPTY, amount: '60' })
})

test('a record saved while its draft was waiting leaves no draft that could be entered twice', () => {
  const form = openForm()
  form.setValues({ ...EMPTY, amount: '50' })
  // Clearing stops the timer too, so neither the passing time nor `saveNow` can write the entries
  // back.
  form.clear()
  vi.advanceTimersByTime(1000)
  form.saveNow()
  expect(openForm().getState().hasDraft).toBe(false)
})

test('what is typed beside an offered draft leaves it alone until the user decides', () => {
  typeAndRest(openForm(), '50')
  typeAndRest(openForm(), '7')
  const undecided = openForm()
  expect(undecided.get()).toEqual({ ...EMPTY, amount: '50' })

  undecided.accept()
  expect(openForm().get()).toEqual({ ...EMPTY, amount: '50' })
  undecided.clear()
  expect(openForm().get()).toBeNull()

  typeAndRest(openForm(), '50')
  const form = openForm()
  typeAndRest(form, '7')
  // The 7 moves to the main key. This form wrote it itself, so it is not offered here, but the
  // next form to open gets it.
  form.discard()
  expect(form.getState().hasDraft).toBe(false)
  expect(openForm().get()).toEqual({ ...EMPTY, amount: '7' })
})

test('entries that are refused after all are a draft again, with the one that was offered', () => {
  typeAndRest(openForm(), '50')
  const form = openForm()
  form.setValues({ ...EMPTY, amount: '7' }) // saved before it has rested
  const bringBack = form.setAside()
  expect(openForm().get()).toBeNull()
  // The 50 returns to its key and the state to "offered" before the unrested 7 is saved. In
  // another order the 7 would overwrite the 50.
  bringBack()
  const next = openForm()
  expect(next.get()).toEqual({ ...EMPTY, amount: '50' })
  next.discard()
  expect(next.get()).toEqual({ ...EMPTY, amount: '7' })
})

test.each(['saved', 'refused'])('entries that are %s late leave the draft of a form alone that was opened meanwhile', (answer) => {
  const first = openForm()
  typeAndRest(first, '50')
  const bringBack = first.setAside()
  typeAndRest(openForm(), '7')
  // `clear` after `setAside` removes nothing, since the 7 was stored later by another form. A
  // refusal finds the main key taken and puts the 50 beside it.
  if (answer === 'saved') first.clear()
  else bringBack()
  const next = openForm()
  expect(next.get()).toEqual({ ...EMPTY, amount: '7' })
  next.discard()
  expect(next.get()).toEqual(answer === 'saved' ? null : { ...EMPTY, amount: '50' })
})
