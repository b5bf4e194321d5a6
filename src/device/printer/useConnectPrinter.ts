import { useState } from 'react'
import { hapticSuccess } from '#/core/haptics'
import { notify } from '#/core/ui/toast'
import { BTPrinterError, connectDevice, type PrinterDevice, setSavedDevice } from '#/device/btPrinter'
import { latestOnly } from './latestOnly'

/** Connects a printer and remembers it. Answers nothing when that failed, which the user then has been told. */
export function useConnectPrinter() {
  /** The address of the printer that is being connected. */
  const [connecting, setConnecting] = useState<string>()

  async function connect({ name, address }: PrinterDevice): Promise<PrinterDevice | undefined> {
    setConnecting(address)
    try {
      const device = { name: (await connectDevice(address)).name || name, address }
      setSavedDevice(device)
      hapticSuccess()
      notify.success(`Ulandi: ${device.name || address}`, latestOnly)
      return device
    } catch (error) {
      notify.error(error instanceof BTPrinterError ? error.message : "Printerga ulanib bo'lmadi", latestOnly)
    } finally {
      setConnecting(undefined)
    }
  }
  return { connecting, connect }
}
