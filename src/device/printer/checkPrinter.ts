import { messageOf } from '#/core/backend/requests'
import { ensureConnected, getPrinterAdapter, needPrinterAdapter } from './connection'
import { getSavedDevice } from './savedPrinter'
import { savePrinterMeta, setPrinterState } from './status'

export type PrinterCheckResult = { ok: boolean; steps: { label: string; ok: boolean }[]; message: string }

const CHECK_STEPS: readonly { label: string; test: () => boolean | Promise<boolean>; message: string }[] = [
  {
    label: 'Bluetooth mavjud',
    test: () => getPrinterAdapter() !== null,
    message: 'Bluetooth faqat Android ilovada ishlaydi',
  },
  { label: 'Printer qurilmasi tanlangan', test: () => getSavedDevice() !== null, message: 'Printer topilmadi — printerni ulang' },
  {
    label: 'Printer bilan ulanish',
    test: ensureConnected,
    message: "Printer bilan aloqa yo'q — printer yoqilganini va Bluetooth masofasida ekanini tekshiring",
  },
  { label: "Ma'lumot qabul qiladi", test: acceptsData, message: "Printer bilan aloqa yo'q — printerni qayta ulang" },
]

async function acceptsData(): Promise<boolean> {
  try {
    await needPrinterAdapter().begin().write()
    return true
  } catch (error) {
    console.warn('[bt-printer] write probe failed', messageOf(error))
    return false
  }
}

/** Goes through all that printing needs, up to the first step that fails. */
export async function checkPrinter(): Promise<PrinterCheckResult> {
  const steps: PrinterCheckResult['steps'] = []
  let failure: string | undefined
  for (const { label, test, message } of CHECK_STEPS) {
    const ok = await test()
    steps.push({ label, ok })
    if (ok) continue
    failure = message
    break
  }
  setPrinterState(failure ? { state: 'error', error: failure } : { state: 'connected', error: undefined })
  savePrinterMeta({ lastCheckedAt: new Date().toISOString() })
  return { ok: !failure, steps, message: failure ?? 'Printer tayyor' }
}
