/** The one way to a Bluetooth printer. Everything of it works in the Android application alone. */
export { checkPrinter, type PrinterCheckResult } from './printer/checkPrinter'
export { btDivider, btRow, btWrap } from './printer/columns'
export { autoConnectSaved, connectDevice, disconnectDevice, ensureConnected, isConnected, startScan } from './printer/connection'
export { BT_NOT_CONNECTED_MSG, BT_SETTINGS_HINT, BTPrinterError, type BTPrinterErrorCode, describeBTError } from './printer/failures'
export { type BluetoothReceipt, type PrinterLine, printRawLines, printReceipt, printTest, type ReceiptRow } from './printer/printing'
export { getAutoConnect, getCharsPerLine, getDeviceId, getPrinterWidth, getSavedDevice, setAutoConnect } from './printer/savedPrinter'
export {
  getPrinterStatus,
  type PrinterStatus,
  setPrinterScope,
  setPrinterWidth,
  setSavedDevice,
  subscribePrinterStatus,
} from './printer/status'
export type { PrinterDevice } from './volmiraPlugin'
