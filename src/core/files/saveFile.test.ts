import { expect, test, vi } from 'vitest'
import { saveFile, toBlob } from './saveFile'
import { fittedSize } from './shrinkImage'

const { share, writeFile, error } = vi.hoisted(() => ({ share: vi.fn(), writeFile: vi.fn(), error: vi.fn() }))
vi.mock('@capacitor/core', () => ({ Capacitor: { isNativePlatform: () => true } }))
vi.mock('@capacitor/share', () => ({ Share: { share } }))
vi.mock('@capacitor/filesystem', () => ({ Directory: { Cache: 'CACHE' }, Filesystem: { writeFile } }))
vi.mock('#/core/ui/toast', () => ({ notify: { error } }))

test.each([
  { sheet: 'a chosen target', answer: () => ({}), saved: true, message: undefined },
  { sheet: 'a closed sheet', answer: () => Promise.reject(new Error('Share canceled')), saved: false, message: undefined },
  { sheet: 'a failure', answer: () => Promise.reject(new Error('no app')), saved: false, message: "Faylni saqlab bo'lmadi: no app" },
])('$sheet: $saved', async ({ answer, saved, message }) => {
  vi.spyOn(console, 'error').mockReturnValue()
  error.mockClear()
  writeFile.mockResolvedValue({ uri: 'file:///cache/1' })
  share.mockImplementation(answer)
  expect(await saveFile({ filename: 'Savdo: 1/2?*.pdf', data: 'AAEC', isBase64: true, mimeType: 'application/pdf' })).toBe(saved)
  expect(writeFile.mock.lastCall?.[0]).toMatchObject({ path: expect.stringMatching(/^volmira-share\/\d+-Savdo_ 1_2_\.pdf$/), data: 'AAEC' })
  expect(error.mock.lastCall?.[0]).toBe(message)
})

test('base64 text becomes its bytes, other text itself', async () => {
  const content = Buffer.from(Array.from({ length: 300_000 }, (_, i) => i % 251))
  const lines = content.toString('base64').replace(/.{76}/g, '$&\r\n')
  const blob = await toBlob({ filename: '', data: lines, isBase64: true, mimeType: '' })
  expect(content.equals(Buffer.from(await blob.arrayBuffer()))).toBe(true)
  const text = await toBlob({ filename: '', data: 'Sotuv ‘A’', mimeType: 'text/plain' })
  expect(await text.text()).toBe('Sotuv ‘A’')
})

test.each([
  [4000, 2000, 512, 256],
  [300, 200, 300, 200],
  [1, 5000, 1, 512],
])('a picture of %i × %i becomes %i × %i', (width, height, newWidth, newHeight) => {
  expect(fittedSize(width, height, 512)).toEqual({ width: newWidth, height: newHeight })
})
