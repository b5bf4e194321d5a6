import { PageHeader } from '#/core/ui/PageHeader'
import { BluetoothPrinterCard } from './BluetoothPrinterCard'
import { PrinterAutoConnectToggle } from './PrinterAutoConnectToggle'
import { PrinterStatusCard } from './PrinterStatusCard'
import { BranchPrintersList } from './printerPage/BranchPrintersList'

export function PrinterPage() {
  return (
    <div className="grid gap-3">
      <PageHeader title="Printer ulanishi" detail="Bluetooth termal printer (58/80 mm)" />
      <div className="grid gap-3 md:grid-cols-2">
        <PrinterStatusCard />
        <PrinterAutoConnectToggle />
      </div>
      <BluetoothPrinterCard />
      <BranchPrintersList />
    </div>
  )
}
