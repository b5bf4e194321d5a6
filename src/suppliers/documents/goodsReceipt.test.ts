import { expect, test } from 'vitest'
import { buildGoodsReceiptHtml, type GoodsReceiptData, goodsReceiptNumber } from './goodsReceipt'

test.each([
  ['3f2a9c1e-0000-4000-8000-000000000000', '2026-03-05', 'INV-20260305-3F2A'],
  ['', '', 'INV-00000000-0000'],
])('the document of %s', (id, day, number) => {
  expect(goodsReceiptNumber(id, day)).toBe(number)
})

const delivery: GoodsReceiptData = {
  id: '3f2a9c1e',
  sana: '2026-03-05',
  supplierName: 'Farm <b>',
  branchName: '—',
  amount: 1_234_567.6,
  comment: '',
  createdByName: '—',
  createdByRole: '',
  createdAt: '2026-03-05T04:00:00Z',
}

test('what was typed stands in the document as text, and an invoice has its row', () => {
  const html = buildGoodsReceiptHtml(delivery)
  expect(html).toContain('Farm &lt;b&gt;')
  expect(html).toContain("1\u00a0234\u00a0568 so'm")
  expect(html).not.toContain('Faktura raqami')
  expect(buildGoodsReceiptHtml({ ...delivery, invoiceNumber: '"7"' })).toMatch(/Faktura raqami[^"]*"[^"]*">&quot;7&quot;/)
})
