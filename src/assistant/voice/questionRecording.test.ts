/*
 * Checks how a recording fails before it begins: a refused microphone becomes the text for the
 * director, chosen by the error's name, and a recorder that fails afterwards still closes the
 * microphone.
 */
import { expect, test, vi } from 'vitest'
import { recordQuestion } from './questionRecording'

const closeMicrophone = vi.fn()
const getUserMedia = vi.fn()
vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } })

// `AbortError` has no text of its own and stands for the general one.
test.each([
  ['NotAllowedError', /^Mikrofonga ruxsat berilmadi\./],
  ['SecurityError', /^Mikrofonga ruxsat berilmadi\./],
  ['NotFoundError', /^Mikrofon topilmadi\./],
  ['NotReadableError', /^Mikrofon boshqa ilova tomonidan band\./],
  ['AbortError', /^Mikrofonni ishga tushirib bo'lmadi\./],
])('the director reads what a microphone with the %s lacks', async (name, text) => {
  getUserMedia.mockRejectedValue(new DOMException('refused', name))
  await expect(recordQuestion(() => true)).rejects.toThrow(text)
})

test('a recorder that does not start leaves no microphone open', async () => {
  getUserMedia.mockResolvedValue({ getTracks: () => [{ stop: closeMicrophone }] })
  // A plain object cannot be constructed, so `new MediaRecorder` throws after the microphone has
  // been opened.
  vi.stubGlobal('MediaRecorder', { isTypeSupported: () => false })
  await expect(recordQuestion(() => true)).rejects.toThrow("Ovoz yozishni boshlab bo'lmadi. Savolni yozib yuboring.")
  expect(closeMicrophone).toHaveBeenCalled()
})
