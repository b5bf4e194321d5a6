import { beforeEach, expect, test, vi } from 'vitest'
import { saveCachedPharmacy } from '#/core/session/pharmacy'
import { buildReceiptHtml, downloadReceiptHtml, getReceiptSettings, printHtmlReceipt, saveReceiptSettings } from './thermalPrinter'

const saveFile = vi.hoisted(() => vi.fn(async (_: { data: string }) => true))
vi.mock('./showDocument', () => ({ showDocument: () => true }))
vi.mock('#/core/files/saveFile', () => ({ saveFile }))
vi.mock('#/core/files/shareFolder', () => ({ toBase64: async (file: Blob) => btoa(await file.text()) }))

const receipt = { operationType: "To'lov & <i>", date: '31.12.2026', amount: 125_000, title: 'Unused' }

beforeEach(() => localStorage.clear())

test('what people have typed stays text', () => {
  const html = buildReceiptHtml(
    { ...receipt, comment: '<script>', details: [{ label: 'Mijoz:', value: '"Ali"' }], stampUrl: '"><img>' },
    { companyName: '<b>', printerWidth: '80mm' },
  )
  for (const text of ['&lt;b&gt;', 'TO&#39;LOV &amp; &lt;I&gt;', '&lt;script&gt;', '&quot;Ali&quot;', '&quot;&gt;&lt;img&gt;'])
    expect(html).toContain(text)
  expect(html).toContain('body { width: 80mm }')
  expect(html).toContain("125\u00a0000 so'm")
  expect(buildReceiptHtml(receipt)).not.toContain('Izoh:')
})

test('the name follows the pharmacy that is signed in, unless somebody has chosen another', () => {
  const signIn = (name: string) => saveCachedPharmacy({ id: name, name, code: '' })
  signIn('Shifo')
  expect(saveReceiptSettings({ ...getReceiptSettings(), footerText: 'Rahmat' })).toBe(true)
  signIn('Salomat')
  expect(getReceiptSettings()).toMatchObject({ companyName: 'Salomat', footerText: 'Rahmat' })
  saveReceiptSettings({ companyName: 'Bizning dorixona' })
  signIn('Shifo')
  expect(getReceiptSettings().companyName).toBe('Bizning dorixona')
})

test('settings that the device refuses leave the former ones', () => {
  saveReceiptSettings({ footerText: 'Rahmat' })
  const refusing = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('QuotaExceededError')
  })
  expect(saveReceiptSettings({ logoBase64: 'data:large' })).toBe(false)
  refusing.mockRestore()
  expect(getReceiptSettings()).toMatchObject({ footerText: 'Rahmat', logoBase64: null })
})

test('the last fifty receipts are kept, without their pictures', () => {
  for (let amount = 1; amount <= 51; amount++) printHtmlReceipt({ ...receipt, amount, signatureBase64: 'data:signature' })
  const kept = JSON.parse(localStorage.getItem('offline_receipts') ?? '')
  expect([kept.length, kept[0].amount, kept.at(-1).amount]).toEqual([50, 51, 2])
  expect(JSON.stringify(kept)).not.toContain('data:')
})

test('a saved receipt holds the stamp itself, and none that cannot be read', async () => {
  const answers = [new Response('stamp', { headers: { 'content-type': 'image/png' } }), new Response('', { status: 400 })]
  vi.stubGlobal('fetch', async () => answers.shift())
  await downloadReceiptHtml({ ...receipt, stampUrl: 'https://volmira.test/stamp?token=1' })
  expect(saveFile.mock.lastCall?.[0].data).toContain(`src="data:image/png;base64,${btoa('stamp')}"`)
  await downloadReceiptHtml({ ...receipt, stampUrl: 'https://volmira.test/stamp?token=old' })
  expect(saveFile.mock.lastCall?.[0].data).not.toContain('<img')
  vi.unstubAllGlobals()
})
