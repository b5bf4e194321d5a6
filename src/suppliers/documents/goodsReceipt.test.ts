import { expect, test } from 'vitest'
import { buildGoodsReceiptHtml, goodsReceiptNumber, toGoodsReceipt } from './goodsReceipt'

test.each([
  ['3f2a9c1e-0000-4000-8000-000000000000', '2026-03-05', 'INV-20260305-3F2A'],
  ['', '', 'INV-00000000-0000'],
])('the document of %s', (id, day, number) => {
  expect(goodsReceiptNumber(id, day)).toBe(number)
})

const row = {
  id: '3f2a9c1e',
  sana: '2026-03-05',
  invoice_number: null,
  miqdor: 1_234_567.6,
  sabab: null,
  branch_id: null,
  created_by: 'u1',
  created_at: '2026-03-05T04:00:00Z',
}
const known = {
  supplier: { nom: 'Farm <b>', branch_id: 'b1' },
  branchNames: new Map([['b1', 'Chilonzor']]),
  staff: [{ user_id: 'u1', ism: 'Madina', role: 'menejer' as const }],
}

test('what was typed stands in the document as text, and an invoice has its row', () => {
  const html = buildGoodsReceiptHtml(toGoodsReceipt(row, known))
  for (const text of ['Farm &lt;b&gt;', "1\u00a0234\u00a0568 so'm", 'Chilonzor', 'Madina', '(Menejer)']) expect(html).toContain(text)
  expect(html).not.toContain('Faktura raqami')
  const withInvoice = buildGoodsReceiptHtml(toGoodsReceipt({ ...row, invoice_number: '"7"' }, known))
  expect(withInvoice).toMatch(/Faktura raqami[^"]*"[^"]*">&quot;7&quot;/)
})
