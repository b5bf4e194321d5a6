import { Capacitor, type PluginListenerHandle, registerPlugin } from '@capacitor/core'
import { bytesToBase64, EscPosBuilder } from './escPos'

/** The name may be empty; the Bluetooth address is what a printer is known by. */
export type PrinterDevice = { name: string; address: string }

type PrinterEvents = {
  discoverDevices: { devices: PrinterDevice[] }
  /** The search has ended by itself. */
  discoveryFinish: undefined
}

type PrinterPlugin = {
  isEnabled(): Promise<{ available: boolean; permission: boolean; enabled: boolean }>
  requestBtPermissions(): Promise<{ granted: boolean }>
  startScan(): Promise<void>
  stopScan(): Promise<void>
  /** Nothing when the device was not found. */
  connect(device: { address: string }): Promise<PrinterDevice | undefined>
  disconnect(): Promise<void>
  getStatus(): Promise<{ connected: boolean }>
  printRaw(job: { data: string }): Promise<void>
  addListener<Event extends keyof PrinterEvents>(
    event: Event,
    listener: (data: PrinterEvents[Event]) => void,
  ): Promise<PluginListenerHandle>
}

const VolmiraPrinter = registerPlugin<PrinterPlugin>('VolmiraPrinter')

/** False in an installed application that is older than the printer's plugin. */
export const hasNativePrinter = (): boolean => Capacitor.isPluginAvailable('VolmiraPrinter')

async function checkReadiness(): Promise<void> {
  const { available, permission, enabled } = await VolmiraPrinter.isEnabled()
  if (!available) throw new Error('Bluetooth mavjud emas')
  if (!permission && !(await VolmiraPrinter.requestBtPermissions()).granted) throw new Error('Bluetooth ruxsati berilmagan')
  if (!enabled) throw new Error("Bluetooth o'chirilgan")
}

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
    await VolmiraPrinter.printRaw({ data: bytesToBase64(this.bytes()) })
  }
}
