import { renderToString } from 'react-dom/server'
import { expect, test, vi } from 'vitest'
import { useSaveOnce } from './useSaveOnce'

type Store = (entry: object, id: string, isRepeated: boolean) => Promise<{ ok: boolean }>
type Save = ReturnType<typeof useSaveOnce<object, { ok: boolean }>>['save']

type Correctable = Parameters<typeof useSaveOnce<object, { ok: boolean }>>[1]
type FormProps = { store: Store; correctable?: Correctable; onReady: (save: Save) => void }

function Form({ store, correctable, onReady }: FormProps) {
  onReady(useSaveOnce(store, correctable).save)
  return null
}

function openForm(store: Store, correctable?: Correctable): Save {
  const onReady = vi.fn<(save: Save) => void>()
  renderToString(<Form store={store} correctable={correctable} onReady={onReady} />)
  return (entry) => onReady.mock.lastCall?.[0](entry) ?? Promise.reject()
}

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
  const [photo, otherPhoto] = [new File(['a'], 'photo.jpg'), new File(['b'], 'photo.jpg')]
  const refused = async () => ({ ok: false })
  const stored = async () => ({ ok: true })
  const unanswered = () => Promise.reject(new Error('timeout'))
  const attempts = [
    { entry: { sum: 5, photos: [photo] }, answer: unanswered, record: 1 },
    { entry: { sum: 5, photos: [otherPhoto] }, answer: refused, record: 2 },
    { entry: { sum: 6, photos: [photo] }, answer: refused, record: 3 },
    { entry: { sum: 5, photos: [photo] }, answer: refused, record: 1, isRepeated: true },
    { entry: { sum: 5, photos: [photo] }, answer: stored, record: 1, isRepeated: true },
    { entry: { sum: 5, photos: [photo] }, answer: stored, record: 4 },
  ]
  const store = vi.fn<Store>()
  const save = openForm(store)
  const ids: string[] = []
  for (const { entry, answer, record, isRepeated = false } of attempts) {
    store.mockImplementationOnce(answer)
    await save(entry).catch(() => {})
    const [, id = '', wasRepeated] = store.mock.lastCall ?? []
    if (!ids.includes(id)) ids.push(id)
    expect([ids.indexOf(id) + 1, wasRepeated]).toEqual([record, isRepeated])
  }
})

test('an entry that is changed before it is tried again stays the same record, unless it is about somebody else', async () => {
  const store = vi.fn<Store>(async (entry) => ({ ok: JSON.stringify(entry).includes('Vali') }))
  const save = openForm(store, { open: true, about: (entry) => JSON.stringify(entry).slice(0, 10) })
  for (const entry of [
    { to: 'Ali', sum: 5 },
    { to: 'Vali', sum: 5 },
    { to: 'Ali', sum: 6 },
  ])
    await save(entry)
  const [first, other, changed] = store.mock.calls.map(([, id]) => id)
  expect(changed).toBe(first)
  expect(other).not.toBe(first)
})
