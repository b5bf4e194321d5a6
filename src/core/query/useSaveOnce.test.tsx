import { renderToString } from 'react-dom/server'
import { beforeEach, expect, test, vi } from 'vitest'
import { createFormDraft } from '#/core/ui/form/formDraft'
import { beginSheet } from './unanswered'
import { useSaveOnce } from './useSaveOnce'

type Entry = { to?: string; sum: number; note?: string; photos?: ArrayBuffer[] }
type Store = (entry: Entry, id: string, isRepeated: boolean) => Promise<{ ok: boolean }>
type Save = (entry: Entry) => Promise<{ ok: boolean } | undefined>
type Description = Omit<Parameters<typeof useSaveOnce<Entry, { ok: boolean }>>[1], 'name'>
type FormProps = { store: Store; description: Description; onReady: (save: Save) => void }

function Form({ store, description, onReady }: FormProps) {
  onReady(useSaveOnce(store, { name: 'loan', ...description }).save)
  return null
}

/** The form as it stands on a page that was just opened. */
function openForm(store: Store, description: Description = { about: ({ to = '' }) => to, beside: ['note'] }): Save {
  beginSheet('loan')
  const onReady = vi.fn<(save: Save) => void>()
  renderToString(<Form store={store} description={description} onReady={onReady} />)
  return (entry) => onReady.mock.lastCall?.[0](entry) ?? Promise.reject()
}

const signIn = (id: string) => localStorage.setItem('sb-local-auth-token', JSON.stringify({ user: { id } }))
const refused = async () => ({ ok: false })
const stored = async () => ({ ok: true })
const unanswered = () => Promise.reject(new Error('timeout'))

beforeEach(() => {
  localStorage.clear()
  signIn('ali')
})

test('a second tap stores nothing and gets no answer', async () => {
  let answer = (_result: { ok: boolean }) => {}
  const store = vi.fn<Store>(() => new Promise((resolve) => (answer = resolve)))
  const save = openForm(store)
  const first = save({ sum: 5 })
  expect(await save({ sum: 5 })).toBeUndefined()
  answer({ ok: true })
  expect(await first).toEqual({ ok: true })
  expect(store).toHaveBeenCalledTimes(1)
})

test('an entry keeps its id until it is stored, whatever was tried in between', async () => {
  const [photo, otherPhoto] = [new ArrayBuffer(1), new ArrayBuffer(1)]
  const attempts = [
    { entry: { sum: 5, photos: [photo] }, answer: unanswered, record: 1 },
    { entry: { sum: 5, photos: [otherPhoto] }, answer: refused, record: 2 },
    { entry: { sum: 6, photos: [photo] }, answer: refused, record: 3 },
    { entry: { sum: 5, photos: [photo] }, answer: refused, record: 1, isRepeated: true },
    { entry: { sum: 6, photos: [photo] }, answer: stored, record: 3, isRepeated: true },
    { entry: { sum: 5, photos: [photo] }, answer: stored, record: 1, isRepeated: true },
    { entry: { sum: 5, photos: [photo] }, answer: stored, record: 4 },
  ]
  const store = vi.fn<Store>()
  const save = openForm(store, { about: ({ sum, photos }) => `${sum} ${photos?.[0] === photo}` })
  const ids: string[] = []
  for (const { entry, answer, record, isRepeated = false } of attempts) {
    store.mockImplementationOnce(answer)
    await save(entry).catch(() => {})
    const [, id = '', wasRepeated] = store.mock.lastCall ?? []
    if (!ids.includes(id)) ids.push(id)
    expect([ids.indexOf(id) + 1, wasRepeated]).toEqual([record, isRepeated])
  }
})

/** What happens between an attempt without an answer and the next one. */
const EVENTS = {
  nothing: () => {},
  'the page was left': () => {},
  'the draft was taken up': () => {
    const draft = createFormDraft('loan', () => {})
    draft.refresh()
    draft.accept()
  },
  'somebody else signed in': () => signIn('vali'),
  'he signed out and in again': () => {
    localStorage.removeItem('sb-local-auth-token')
    signIn('ali')
  },
  'a day has gone by': () => vi.setSystemTime(Date.now() + 24 * 3_600_000 + 1),
}

test.each<[keyof typeof EVENTS, Entry, 'same' | 'new']>([
  ['nothing', { to: 'Ali', sum: 6 }, 'same'],
  ['nothing', { to: 'Vali', sum: 5 }, 'new'],
  ['the page was left', { to: 'Ali', sum: 5 }, 'same'],
  ['the page was left', { to: 'Ali', sum: 5, note: 'avans' }, 'same'],
  ['the page was left', { to: 'Ali', sum: 6 }, 'new'],
  ['the draft was taken up', { to: 'Ali', sum: 6 }, 'same'],
  ['the draft was taken up', { to: 'Vali', sum: 5 }, 'new'],
  ['somebody else signed in', { to: 'Ali', sum: 5 }, 'new'],
  ['he signed out and in again', { to: 'Ali', sum: 5 }, 'same'],
  ['a day has gone by', { to: 'Ali', sum: 5 }, 'new'],
])('after an attempt without an answer and when %s, %o is the %s record', async (event, entry, record) => {
  vi.useFakeTimers()
  const store = vi.fn<Store>(unanswered)
  const save = openForm(store)
  const draft = createFormDraft('loan', () => {})
  draft.setValues({ sum: '' })
  draft.setValues({ sum: '5' })
  draft.saveNow()
  await save({ to: 'Ali', sum: 5 }).catch(() => {})
  const next = event === 'nothing' ? save : openForm(store)
  EVENTS[event]()
  await next(entry).catch(() => {})
  const [first, second] = store.mock.calls.map(([, id]) => id)
  expect(second === first).toBe(record === 'same')
  vi.useRealTimers()
})

test.each<[string, Description, Entry]>([
  ['a remark counted', { about: null, beside: ['note'] }, { sum: 5, note: 'avans' }],
  ['the receiver was no part of it', { about: null, formerly: ({ sum, note }) => ({ sum, note }) }, { to: 'Ali', sum: 5, note: 'avans' }],
])('finds what was sent by a release for which %s', async (_, description, entry) => {
  const store = vi.fn<Store>(unanswered)
  await openForm(store, { about: ({ sum }) => String(sum) })({ sum: 5, note: 'avans' }).catch(() => {})
  await openForm(store, description)(entry).catch(() => {})
  const [first, second] = store.mock.calls.map(([, id]) => id)
  expect(second).toBe(first)
})
