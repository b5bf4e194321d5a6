import { afterEach, expect, test, vi } from 'vitest'
import { backendClient } from '#/core/backend/client'
import { speakText, stopSpeechPlayback } from './speechPlayback'

vi.mock('#/core/backend/client', () => ({ backendClient: { functions: { invoke: vi.fn() } } }))

const played: { onended?: () => void; pause: () => void }[] = []
vi.stubGlobal(
  'Audio',
  class {
    pause = vi.fn()
    constructor() {
      played.push(this)
    }
    async play() {}
  },
)
// Empties the same array, because the `Audio` class above holds on to it.
afterEach(() => void played.splice(0))

const answer = (data: unknown, error: unknown = null) =>
  vi.mocked(backendClient.functions.invoke).mockResolvedValueOnce({ data, error } as never)
const sound = new Blob([new Uint8Array(500)])

test('the server speaks with the wanted voice until the next stop', async () => {
  answer(sound)
  const speaking = vi.fn()
  expect(await speakText(`  Savdo \n ${'a'.repeat(500)}`, 'sage', speaking)).toBe(true)
  // The cut comes after the whitespace is collapsed: "Savdo " takes 6 characters, which leaves 444
  // of the 450 for the rest.
  expect(backendClient.functions.invoke).toHaveBeenCalledWith('ai-assistant', {
    body: { speak: `Savdo ${'a'.repeat(444)}`, voice: 'sage' },
  })
  played[0]?.onended?.()
  expect(speaking.mock.calls).toEqual([[true], [false]])

  answer(sound)
  await speakText('Savdo')
  stopSpeechPlayback()
  expect(played[1]?.pause).toHaveBeenCalled()
})

test('a sound that comes after a stop, is none, or too short is not played', async () => {
  answer(sound)
  // Not awaited, so that the stop falls while the request is under way.
  const late = speakText('Savdo')
  stopSpeechPlayback()
  expect(await late).toBe(false)
  answer({ status: 'error' })
  expect(await speakText('Savdo')).toBe(false)
  // One byte under the smallest sound that is played.
  answer(new Blob([new Uint8Array(499)]))
  expect(await speakText('Savdo')).toBe(false)
  expect(await speakText(' ')).toBe(false)
  expect(played).toEqual([])
})
