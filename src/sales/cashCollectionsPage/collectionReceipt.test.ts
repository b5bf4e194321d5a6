import { beforeEach, expect, it, vi } from 'vitest'
import { buildCollectionReceiptLines, type CollectionReceipt, renderCollectionReceiptHtml } from './collectionReceipt'

const receipt: CollectionReceipt = {
  collectionNo: 'INK-000045',
  branchName: 'Mirzo Ulug‘bek tumani <2>',
  paymentTypeLabel: 'Naqd',
  periodStart: '2026-03-09',
  periodEnd: '2026-03-10',
  amount: 1_200_000,
  submitterName: 'Dilshod',
  submitterPosition: 'Menejer',
  createdAt: '2026-03-10T18:30:00',
  note: ' ',
  signature: 'data:image/png;base64,AA==',
  days: [
    { sana: '2026-03-10', summa: 700_000 },
    { sana: '2026-03-09', summa: 500_000 },
  ],
}

beforeEach(() => {
  localStorage.setItem('receipt_settings', JSON.stringify({ companyName: 'Shifo' }))
  vi.setSystemTime('2026-03-12T09:05:00')
})

it('prints a hand-over on paper of 58 mm', () => {
  const text = buildCollectionReceiptLines(receipt).map((line) => line.text)
  expect(text.join('\n')).toBe(`Shifo
INKASSATSIYA KVITANSIYASI
================================
Kvitansiya No:        INK-000045
Filial:
       Mirzo Ulug'bek tumani <2>
To'lov turi:                Naqd
Davr:      09.03.2026-10.03.2026
Kunlar soni:                   2
--------------------------------
KUNLAR BO'YICHA:
 09.03.2026              500 000
 10.03.2026              700 000
--------------------------------
JAMI SUMMA
1 200 000 so'm
--------------------------------
TOPSHIRDI:               Dilshod
Lavozim:                 Menejer
Imzo:          elektron imzo bor

QABUL QILDI:    ________________
Imzo:           ________________
--------------------------------
Topshirildi:    10.03.2026 18:30
* * *`)
})

it('marks the copy of an old period, which nobody has signed', () => {
  const copy = { ...receipt, copy: true, legacyClose: true, periodEnd: '2026-03-09', days: [] }
  const text = buildCollectionReceiptLines(copy).map((line) => line.text)
  expect(text.slice(2, 4)).toEqual(['*** NUSXA ***', '(Eski davr yopildi)'])
  expect(text).toContain('Davr:                 09.03.2026')
  expect(text).toContain('Imzo:                          -')
  expect(text).toContain('Chop etildi:    12.03.2026 09:05')
  expect(text).not.toContain("KUNLAR BO'YICHA:")
  expect(renderCollectionReceiptHtml(copy)).not.toContain('<img')
})

it('shows a name as it was typed, also as a page', () => {
  const page = renderCollectionReceiptHtml(receipt)
  expect(page).toContain('<b>Mirzo Ulug‘bek tumani &lt;2&gt;</b>')
  expect(page).toContain(`<img src="${receipt.signature}"`)
})
