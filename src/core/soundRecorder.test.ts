import { afterEach, expect, test, vi } from 'vitest'
import { recordSound } from './soundRecorder'

const closeMicrophone = vi.fn()

class Recorder {
  static isTypeSupported = (type: string) => type === 'audio/mp4'
  static sound: string[] = []
  state = 'inactive'
  mimeType: string
  ondataavailable?: (event: { data: Blob }) => void
  onstop?: () => void
  constructor(_: unknown, options: { mimeType: string }) {
    this.mimeType = options.mimeType
  }
  start() {
    this.state = 'recording'
  }
  stop() {
    this.state = 'inactive'
    for (const piece of Recorder.sound) this.ondataavailable?.({ data: new Blob([piece]) })
    this.onstop?.()
  }
}

vi.stubGlobal('MediaRecorder', Recorder)
vi.stubGlobal('navigator', { mediaDevices: { getUserMedia: async () => ({ getTracks: () => [{ stop: closeMicrophone }] }) } })
afterEach(() => closeMicrophone.mockClear())

test.each([
  { sound: ['', 'ab', 'c'], size: 3 },
  { sound: [''], size: undefined },
])('a recording of $sound has $size bytes, and the microphone is closed after it', async ({ sound, size }) => {
  Recorder.sound = sound
  const recording = await recordSound(() => true)
  expect(closeMicrophone).not.toHaveBeenCalled()
  const voice = await recording?.stop()
  expect([voice?.size, voice?.type]).toEqual([size, size && 'audio/mp4'])
  expect(closeMicrophone).toHaveBeenCalledOnce()
})

test('a microphone that was allowed too late is closed at once', async () => {
  expect(await recordSound(() => false)).toBeNull()
  expect(closeMicrophone).toHaveBeenCalledOnce()
})
