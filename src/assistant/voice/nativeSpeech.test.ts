/*
 * Drives a native recognition session against a simulated plugin and checks that it ends once,
 * with the right text or error. The plugin's listeners are kept in a map by event name, so a test
 * can report an event as the phone would and see from the map's size whether the session has
 * removed them. `listen` starts a session and collects how it ended; fake timers stand in for the
 * wait after `stop`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startNativeSpeechSession } from './nativeSpeech'
import { VolmiraSpeech } from './speechInput'

vi.mock('./speechInput', () => ({ VolmiraSpeech: { addListener: vi.fn(), start: vi.fn(), stop: vi.fn(), cancel: vi.fn() } }))

type Listener = Parameters<typeof VolmiraSpeech.addListener>[1]
const listeners = new Map<string, Listener>()
/**
 * Once a session has removed its listeners the map has no entry, and a report goes nowhere.
 */
const report = (event: string, data: Parameters<Listener>[0]) => listeners.get(event)?.(data)

beforeEach(() => {
  vi.useFakeTimers()
  vi.mocked(VolmiraSpeech.addListener).mockImplementation(async (event, listener) => {
    listeners.set(event, listener)
    return { remove: async () => void listeners.delete(event) }
  })
  // Set again before each test, because clearing the mocks need not undo a rejection or a pending
  // promise that an earlier test put in.
  for (const call of ['start', 'stop', 'cancel'] as const) vi.mocked(VolmiraSpeech[call]).mockResolvedValue()
})
afterEach(() => {
  vi.useRealTimers()
  vi.clearAllMocks()
})

async function listen(isStillWanted = true) {
  const ended: string[] = []
  const callbacks = {
    onPartial: () => {},
    onLevel: () => {},
    // Listeners go first: whoever begins anew from here must not hear the old ones.
    onFinal: (text: string) => void ended.push(`final ${text}`, `${listeners.size} listeners`),
    onError: (name: string) => void ended.push(`error ${name}`, `${listeners.size} listeners`),
  }
  const session = await startNativeSpeechSession(callbacks, () => isStillWanted)
  return { session, ended }
}

// A final text wins over the partial one, which fills in when the final is missing. A `client`
// error after a partial counts as a result, but without one it stays an error; `network` is an
// error even after a partial.
test.each<{ partial?: string; event: 'final' | 'error'; data: object; result: string }>([
  { partial: 'bugun kim', event: 'final', data: { text: ' Bugun kim kelmadi ' }, result: 'final Bugun kim kelmadi' },
  { partial: 'bugun kim ', event: 'final', data: {}, result: 'final bugun kim' },
  { partial: 'bugun kim', event: 'error', data: { name: 'client' }, result: 'final bugun kim' },
  { event: 'error', data: { name: 'client' }, result: 'error client' },
  { partial: 'bugun kim', event: 'error', data: { name: 'network' }, result: 'error network' },
  { event: 'error', data: {}, result: 'error error' },
])('after "$partial" the phone reports $event $data: $result, once', async ({ partial, event, data, result }) => {
  const { session, ended } = await listen()
  if (partial) report('partial', { text: partial })
  // An empty partial must not wipe out what was understood before.
  report('partial', { text: '' })
  // Taken before the end removes it from the map, so that a second result can still reach the
  // session directly.
  const late = listeners.get('final')
  report(event, data)
  late?.({ text: 'late' })
  // A stop after the end must start no timer: running all timers would otherwise end in a
  // `cancel`, which is checked below.
  session?.stop()
  await vi.runAllTimersAsync()
  expect(ended).toEqual([result, '0 listeners'])
  expect(VolmiraSpeech.cancel).not.toHaveBeenCalled()
})

test.each([
  { code: 'PERMISSION', result: 'error permission' },
  { code: undefined, result: 'error start_failed' },
])('a start that fails with the code $code is the $result', async ({ code, result }) => {
  vi.mocked(VolmiraSpeech.start).mockRejectedValue(Object.assign(new Error('refused'), { code }))
  const { ended } = await listen()
  await vi.runAllTimersAsync()
  expect(ended[0]).toBe(result)
})

test('a phone that gives no result is not waited for', async () => {
  vi.mocked(VolmiraSpeech.stop).mockRejectedValue(new Error('not listening'))
  const { session, ended } = await listen()
  report('partial', { text: 'bugungi savdo' })
  session?.stop()
  // The limit is 2500 ms: after 2499 nothing has ended, and one more brings the partial text as
  // the result.
  await vi.advanceTimersByTimeAsync(2499)
  expect(ended).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(ended[0]).toBe('final bugungi savdo')
  expect(VolmiraSpeech.cancel).toHaveBeenCalledOnce()
})

test('what the phone still reports of an earlier recognition does not end the next', async () => {
  // Not awaited: the listeners are registered synchronously, but the session does not run yet, so
  // this error counts as an earlier recognition's.
  const opening = listen()
  report('error', { name: 'client' })
  const { session, ended } = await opening
  expect(ended).toEqual([])
  session?.cancel()
  expect(VolmiraSpeech.cancel).toHaveBeenCalledOnce()
})

test('nobody listens for a panel that closes before the phone begins, or before it may', async () => {
  expect((await listen(false)).session).toBeNull()
  expect(VolmiraSpeech.start).not.toHaveBeenCalled()
  expect(listeners.size).toBe(0)

  // Holds `start` pending, as while the phone asks for its permission.
  let allow = () => {}
  vi.mocked(VolmiraSpeech.start).mockReturnValue(
    new Promise((resolve) => {
      allow = resolve
    }),
  )
  const { session } = await listen()
  session?.cancel()
  // Forgets the cancel of the panel itself, so that the one counted below is the one that follows
  // the late permission.
  vi.mocked(VolmiraSpeech.cancel).mockClear()
  allow()
  await vi.runAllTimersAsync()
  expect(VolmiraSpeech.cancel).toHaveBeenCalledOnce()
})
