/*
 * Tests sharing and the opening of addresses with the phone's plugins, the clipboard and the
 * notices replaced by mocks. A single switch, phone.isNative, decides whether the code believes it
 * runs in the application or in a browser. The sharing tests look at three things: the returned
 * answer, what reached the share sheet or clipboard, and what the user was told. The last tests
 * cover the small text rules and who opens which address.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openExternal } from './openExternal'
import { buildDebtShareText, fitFiles, shareContent, shareWithFiles, validUrl, voiceFileMeta } from './share'

/**
 * Created before the lifted vi.mock calls that use them. The switch sits in an object so that
 * tests can change it after the mocks are set up.
 */
const { phone, notify, copyText, share, open, writeShareFile } = vi.hoisted(() => ({
  phone: { isNative: true },
  notify: { success: vi.fn(), warning: vi.fn(), error: vi.fn() },
  copyText: vi.fn(),
  share: vi.fn(),
  open: vi.fn(),
  writeShareFile: vi.fn(),
}))
vi.mock('./platform', () => ({ isNativeShell: () => phone.isNative }))
vi.mock('@capacitor/share', () => ({ Share: { share } }))
vi.mock('@capacitor/browser', () => ({ Browser: { open } }))
vi.mock('#/core/ui/toast', () => ({ notify }))
vi.mock('#/core/clipboard', () => ({ copyText }))
// The rest of the module stays real. Encoding is replaced because the blobs here have a size but
// no content.
vi.mock('#/core/files/shareFolder', async (original) => ({ ...(await original<object>()), toBase64: async () => '', writeShareFile }))

/**
 * Notices come grouped by kind, success first and errors last, not in the order they were shown.
 */
const told = () => Object.values(notify).flatMap((show) => show.mock.calls.flat())
/**
 * Only the size is given, so a file of 10 MB costs no memory.
 */
const file = (megabytes: number) => ({ name: `${megabytes}.jpg`, mime: 'image/jpeg', blob: { size: megabytes * 1024 * 1024 } as Blob })

beforeEach(() => {
  // This also wipes the answers of the mocks, so the defaults must be set after it.
  vi.resetAllMocks()
  vi.spyOn(console, 'error').mockReturnValue()
  phone.isNative = true
  copyText.mockResolvedValue(undefined)
  writeShareFile.mockImplementation(async (name) => `file:///${name}`)
})

// Closing the sheet is the user's own choice: it counts as not shared, but brings no error
// message.
test.each([
  { answer: 'a chosen target', shared: true, message: [] },
  { answer: 'a closed sheet', error: new Error('Share canceled'), shared: false, message: [] },
  { answer: 'a failure', error: new Error('no app'), shared: false, message: ["Ulashib bo'lmadi: no app"] },
])('the share sheet of the phone, $answer', async ({ error, shared, message }) => {
  if (error) share.mockRejectedValue(error)
  // A link that is not a web address is dropped, and the text is shared without it.
  expect(await shareContent({ title: 'Chek', text: 'Matn', url: 'ftp://x.uz' })).toBe(shared)
  expect(share).toHaveBeenCalledWith({ title: 'Chek', text: 'Matn', url: undefined, dialogTitle: 'Chek' })
  expect(told()).toEqual(message)
})

test('a browser that cannot share copies the text with its link', async () => {
  phone.isNative = false
  // An empty navigator has no share function, which leaves copying as the way out.
  vi.stubGlobal('navigator', {})
  expect(await shareContent({ text: 'Matn', url: ' https://x.uz/1 ' })).toBe(true)
  expect(copyText).toHaveBeenCalledWith('Matn\nhttps://x.uz/1')
  expect(await shareWithFiles({ text: 'Matn', files: [file(1)] })).toBe(true)
  expect(told()).toEqual(['Nusxalandi', 'Matn nusxalandi', "Rasm/ovoz qo'shilmadi"])
})

test('what is too large or cannot be written is left out, and told once', async () => {
  // The 8 MB file is skipped although the larger one was kept, so the sum counts: 18 MB is too
  // much, 14 MB fits. A file that does not fit does not end the search.
  expect(fitFiles([file(10), file(8), file(4)])).toEqual({ kept: [file(10), file(4)], dropped: true })
  // The first file is written and the second fails; the text then goes out without any files, even
  // the written one.
  writeShareFile.mockResolvedValueOnce('file:///10.jpg').mockRejectedValueOnce(new Error('full'))
  expect(await shareWithFiles({ text: 'Matn', files: [file(10), file(8), file(4)] })).toBe(true)
  expect(share.mock.lastCall?.[0]).toMatchObject({ text: 'Matn', files: undefined })
  expect(told()).toEqual(['Matn nusxalandi', "Rasm/ovoz qo'shilmadi"])
})

test('an application that refuses the files still gets the text', async () => {
  // Only the first call fails; the second, without files, takes the default and succeeds.
  share.mockRejectedValueOnce(new Error('no files'))
  expect(await shareWithFiles({ text: 'Matn', files: [file(1)] })).toBe(true)
  expect(share.mock.calls.map(([content]) => content.files)).toEqual([['file:///1.jpg'], undefined])
})

test('small rules', () => {
  // The scheme may be in capitals and is left so. A blank inside, another scheme and null each
  // give undefined.
  expect(['HTTPS://x.uz/a', 'https://x.uz/a b', 'javascript:1', null].map(validUrl)).toEqual([
    'HTTPS://x.uz/a',
    ...Array(3).fill(undefined),
  ])
  // The file's own ending is tried in any case, then the given type; with neither, webm is
  // assumed.
  expect([voiceFileMeta('A.MP4').ext, voiceFileMeta('a', 'audio/ogg').ext, voiceFileMeta('a.mp3').mime, voiceFileMeta('a').ext]).toEqual([
    'm4a',
    'ogg',
    'audio/mpeg',
    'webm',
  ])
  // The fraction is rounded, so 1 234 567.6 becomes 1 234 568, and a missing payment date shows as
  // a dash.
  const debt = { name: 'Ali', amount: 1_234_567.6, lastPaymentAt: null, remaining: 500 }
  expect(buildDebtShareText(debt)).toBe("Ali: qarz 1 234 568 so'm. Oxirgi to'lov: —. Qoldiq: 500 so'm. — Volmira")
})

// URL parsers drop line breaks and leading blanks, so the last two would otherwise count as
// javascript: and data: addresses.
test.each([
  { address: 'tel:+998901234567', by: 'the phone' },
  { address: 'https://wa.me/998901234567', by: 'the phone' },
  { address: 'https://t.me/shifo', by: 'the phone' },
  { address: 'https://x.uz/a', by: 'the in-app browser' },
  { address: 'java\nscript:alert(1)', by: 'nobody' },
  { address: ' DATA:text/html,<script>', by: 'nobody' },
])('$address is opened by $by', async ({ address, by }) => {
  const page = { location: { href: '' }, open: vi.fn() }
  vi.stubGlobal('window', page)
  openExternal(address)
  // Lets modules that are loaded on demand arrive before the calls are counted.
  await vi.dynamicImportSettled()
  expect(page.location.href).toBe(by === 'the phone' ? address : '')
  expect(open).toHaveBeenCalledTimes(by === 'the in-app browser' ? 1 : 0)

  // The same address once more in a browser: each permitted one opens in a new tab without access
  // to this page, and the refused ones stay refused.
  phone.isNative = false
  openExternal(address)
  expect(page.open.mock.calls).toEqual(by === 'nobody' ? [] : [[address, '_blank', 'noopener,noreferrer']])
})
