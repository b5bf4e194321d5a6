import { TimeoutError, withTimeout } from '#/core/backend/requests'
import { askUser } from '#/device/askUser'
import { type PrinterDevice, VolmiraPrinter } from '#/device/volmiraPlugin'
import { bytesToBase64, EscPosBuilder } from './escPos'

/** Some phones wait for a printer without end, and a printer without paper may take no more bytes and not say so. */
const LIMIT_MS = 30_000
const inTime = <Answer>(answer: Promise<Answer>) => withTimeout(answer, LIMIT_MS, 'printer')

async function checkReadiness(): Promise<void> {
  const { available, permission, enabled } = await withTimeout(VolmiraPrinter.isEnabled())
  if (!available) throw new Error('Bluetooth mavjud emas')
  if (!permission && !(await askUser('bluetooth', VolmiraPrinter.requestBtPermissions)).granted)
    throw new Error('Bluetooth ruxsati berilmagan')
  if (!enabled) throw new Error("Bluetooth o'chirilgan")
}

/** One print job, and the way to the printer. Each has bytes of its own, so that two jobs never mix. */
export class PrinterAdapter extends EscPosBuilder {
  addListener = VolmiraPrinter.addListener
  stopScan = () => VolmiraPrinter.stopScan()
  disconnect = () => withTimeout(VolmiraPrinter.disconnect())

  async startScan(): Promise<void> {
    await checkReadiness()
    await inTime(VolmiraPrinter.startScan())
  }

  async connect(address: string): Promise<PrinterDevice | undefined> {
    await checkReadiness()
    return inTime(VolmiraPrinter.connect({ address }))
  }

  async isConnected(): Promise<boolean> {
    return (await withTimeout(VolmiraPrinter.getStatus())).connected
  }

  async write(): Promise<void> {
    try {
      await inTime(VolmiraPrinter.printRaw({ data: bytesToBase64(this.bytes()) }))
    } catch (error) {
      // Or it would come out with the new paper, beside the next attempt.
      if (error instanceof TimeoutError) await this.disconnect().catch(() => {})
      throw error
    }
  }
}
