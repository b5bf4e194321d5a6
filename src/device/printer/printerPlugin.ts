import { withTimeout } from '#/core/backend/requests'
import { askUser } from '#/device/askUser'
import { type PrinterDevice, VolmiraPrinter } from '#/device/volmiraPlugin'
import { bytesToBase64, EscPosBuilder } from './escPos'

async function checkReadiness(): Promise<void> {
  const { available, permission, enabled } = await VolmiraPrinter.isEnabled()
  if (!available) throw new Error('Bluetooth mavjud emas')
  if (!permission && !(await askUser('bluetooth', VolmiraPrinter.requestBtPermissions)).granted)
    throw new Error('Bluetooth ruxsati berilmagan')
  if (!enabled) throw new Error("Bluetooth o'chirilgan")
}

/** Without paper some printers take no more bytes, and don't say so. */
const WRITE_LIMIT_MS = 30_000

/** One print job, and the way to the printer. Each has bytes of its own, so that two jobs never mix. */
export class PrinterAdapter extends EscPosBuilder {
  addListener = VolmiraPrinter.addListener
  stopScan = () => VolmiraPrinter.stopScan()
  disconnect = () => VolmiraPrinter.disconnect()

  async startScan(): Promise<void> {
    await checkReadiness()
    await VolmiraPrinter.startScan()
  }

  async connect(address: string): Promise<PrinterDevice | undefined> {
    await checkReadiness()
    return VolmiraPrinter.connect({ address })
  }

  async isConnected(): Promise<boolean> {
    return (await VolmiraPrinter.getStatus()).connected
  }

  async write(): Promise<void> {
    await withTimeout(VolmiraPrinter.printRaw({ data: bytesToBase64(this.bytes()) }), WRITE_LIMIT_MS, 'printer')
  }
}
