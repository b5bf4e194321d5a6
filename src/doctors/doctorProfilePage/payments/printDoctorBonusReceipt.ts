import type { DayKey } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { getPharmacyName } from '#/core/session/pharmacy'
import { printReceipt } from '#/device/btPrinter'
import { printOrOpen } from '#/device/printHybridReceipt'
import { printHtmlReceipt, type ReceiptPayload } from '#/device/thermalPrinter'

type DoctorBonusReceipt = {
  branchName: string
  doctorName: string
  productName: string
  quantity: number
  bonusPerUnit: number
  amount: number
  date: DayKey
  izoh?: string
}

/** What both receipts say; each prints its own head and foot. */
function receiptBody({ branchName, doctorName, productName, quantity, bonusPerUnit, amount, date, izoh }: DoctorBonusReceipt) {
  return {
    date,
    amount,
    comment: izoh || undefined,
    details: [
      { label: 'Filial:', value: branchName },
      { label: 'Shifokor:', value: doctorName },
      { label: 'Mahsulot:', value: productName },
      { label: 'Miqdor:', value: `${quantity} dona` },
      { label: 'Bonus/dona:', value: fmtSom(bonusPerUnit) },
    ],
  }
}

export const doctorBonusHtmlReceipt = (receipt: DoctorBonusReceipt): ReceiptPayload => ({
  ...receiptBody(receipt),
  operationType: 'Shifokor bonusi',
})

/** On the saved Bluetooth printer, and where that is not possible as a page. */
export function printDoctorBonusReceipt(receipt: DoctorBonusReceipt): Promise<void> {
  const print = () =>
    printReceipt({
      ...receiptBody(receipt),
      title: getPharmacyName(),
      subtitle: 'Dorixonalar tizimi',
      operationType: 'DOKTOR BONUSI',
      footer: `${getPharmacyName().toUpperCase()} · Shifokor bonusi`,
    })
  return printOrOpen(print, () => printHtmlReceipt(doctorBonusHtmlReceipt(receipt)), 'doctor-bonus-receipt')
}
