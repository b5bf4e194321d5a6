import { afterEach, beforeEach, expect, it, vi } from 'vitest'

const [printReceipt, printHtmlReceipt, info, isAndroidApp] = vi.hoisted(() => [vi.fn(), vi.fn(), vi.fn(), vi.fn(() => true)])
vi.mock('#/device/btPrinter', () => ({ BT_SETTINGS_HINT: '…', getSavedDevice: () => ({ address: '00' }), printReceipt }))
vi.mock('#/device/platform', () => ({ isAndroidApp }))
vi.mock('#/device/thermalPrinter', () => ({ printHtmlReceipt }))
vi.mock('#/core/ui/toast', () => ({ notify: { info } }))

import { printDoctorBonusReceipt } from './printDoctorBonusReceipt'

const receipt = {
  branchName: 'Chilonzor',
  doctorName: 'Karim',
  productName: 'Nazivin',
  quantity: 3,
  bonusPerUnit: 500,
  amount: 1500,
  date: '2026-05-01',
}

beforeEach(() => {
  vi.clearAllMocks()
  vi.useFakeTimers()
})
afterEach(() => vi.useRealTimers())

it.each([
  ['a printer that prints', true, async () => {}, { pages: 0, messages: 0 }],
  ['a printer that is switched off', true, () => Promise.reject(new Error('off')), { pages: 1, messages: 1 }],
  ['a printer that never answers', true, () => new Promise(() => {}), { pages: 1, messages: 1 }],
  ['a browser', false, async () => {}, { pages: 1, messages: 0 }],
])('prints the receipt with %s', async (_, isPhone, print, { pages, messages }) => {
  isAndroidApp.mockReturnValue(isPhone)
  printReceipt.mockImplementation(print)
  const printing = printDoctorBonusReceipt(receipt)
  await vi.runAllTimersAsync()
  await printing
  expect(printHtmlReceipt).toHaveBeenCalledTimes(pages)
  expect(info).toHaveBeenCalledTimes(messages)
})
