import { RefreshCw } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { ListRow, ListRowSkeletons } from '#/core/ui/ListRow'
import type { PrinterDevice } from './btPrinter'
import { isAndroidApp } from './platform'
import { useConnectPrinter } from './printer/useConnectPrinter'
import { usePrinterSearch } from './printer/usePrinterSearch'
import { usePrinterStatus } from './printer/usePrinterStatus'

type PrinterConnectDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  onConnected?: (device: PrinterDevice) => void
}

/** Finds and connects a printer where a screen needs one on the spot. */
export function PrinterConnectDialog({ open, onOpenChange, onConnected }: PrinterConnectDialogProps) {
  function finish(device: PrinterDevice) {
    onConnected?.(device)
    onOpenChange(false)
  }

  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        {isAndroidApp() ? <PrinterSearch onConnected={finish} /> : <Header text="Bluetooth printer faqat Android ilovada ishlaydi." />}
      </DialogContent>
    </Dialog>
  )
}

function Header({ text }: { text: string }) {
  return (
    <DialogHeader>
      <DialogTitle>Printerni ulash</DialogTitle>
      <DialogDescription>{text}</DialogDescription>
    </DialogHeader>
  )
}

function PrinterSearch({ onConnected }: { onConnected: (device: PrinterDevice) => void }) {
  const status = usePrinterStatus()
  const { devices, isSearching, start, stop } = usePrinterSearch('Qidiruv boshlanmadi')
  const { connecting, connect } = useConnectPrinter()
  const startAtOnce = useEffectEvent(start)
  useEffect(() => void startAtOnce(), [])

  async function choose(chosen: PrinterDevice) {
    stop()
    const device = await connect(chosen)
    if (device) onConnected(device)
  }

  return (
    <>
      <Header text={isSearching ? 'Yaqin atrofdagi printerlar qidirilmoqda...' : `${devices.length} ta qurilma topildi`} />
      <div className="max-h-[50dvh] overflow-y-auto">
        {devices.length === 0 && isSearching && <ListRowSkeletons count={2} start={false} />}
        {devices.length === 0 && !isSearching && (
          <p className="py-6 text-center text-ink-2">Printer topilmadi — printer yoqilganini va Bluetooth masofasida ekanini tekshiring.</p>
        )}
        {devices.map((device) => {
          const isCurrent = status.state === 'connected' && status.device?.address === device.address
          return (
            <ListRow
              key={device.address}
              title={device.name || 'Nomsiz qurilma'}
              detail={
                <>
                  {device.address}
                  <br />
                  {isCurrent ? '🟢 Ulangan' : 'Bluetooth printer'}
                </>
              }
              end={
                <Button
                  size="small"
                  busy={connecting === device.address}
                  disabled={isCurrent || Boolean(connecting)}
                  onClick={() => choose(device)}
                >
                  {isCurrent ? 'Ulangan' : 'Ulanish'}
                </Button>
              }
            />
          )
        })}
      </div>
      <DialogFooter>
        <Button variant="quiet" disabled={isSearching} onClick={start}>
          <RefreshCw aria-hidden />
          Qayta qidirish
        </Button>
      </DialogFooter>
    </>
  )
}
