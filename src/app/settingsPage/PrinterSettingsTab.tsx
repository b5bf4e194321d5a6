import { BluetoothPrinterCard } from '#/device/BluetoothPrinterCard'
import { PrinterAutoConnectToggle } from '#/device/PrinterAutoConnectToggle'
import { PrinterStatusCard } from '#/device/PrinterStatusCard'
import { TabHeading } from './TabHeading'

export function PrinterSettingsTab() {
  return (
    <div className="grid grid-cols-1 gap-3">
      <TabHeading title="Printer ulanishi" detail="Bluetooth termal printer konfiguratsiyasi" />
      <div className="grid gap-3 md:grid-cols-2">
        <PrinterStatusCard />
        <PrinterAutoConnectToggle />
      </div>
      <BluetoothPrinterCard />
    </div>
  )
}
