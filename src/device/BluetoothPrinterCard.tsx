import { Check, Printer, Search, Smartphone, Trash2 } from 'lucide-react'
import { useEffect, useState } from 'react'
import { messageOf } from '#/core/backend/requests'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Segmented } from '#/core/ui/Segmented'
import { Spinner } from '#/core/ui/Spinner'
import { notify } from '#/core/ui/toast'
import {
  connectDevice,
  disconnectDevice,
  getPrinterStatus,
  getSavedDevice,
  isConnected,
  type PrinterDevice,
  printTest,
  setPrinterWidth,
  setSavedDevice,
} from './btPrinter'
import { isAndroidApp } from './platform'
import { latestOnly } from './printer/latestOnly'
import { useConnectPrinter } from './printer/useConnectPrinter'
import { usePrinterSearch } from './printer/usePrinterSearch'
import { usePrinterStatus, usePrinterWidth } from './printer/usePrinterStatus'

/** Finds, connects and tests the Bluetooth printer of this phone. */
export function BluetoothPrinterCard() {
  return isAndroidApp() ? (
    <PrinterCard />
  ) : (
    <Card className="grid gap-3">
      <h2 className="font-bold text-lg">Bluetooth printer</h2>
      <div className="tone-neutral flex gap-3 rounded-field p-3">
        <Smartphone aria-hidden className="size-5 shrink-0" />
        <div>
          <p className="font-semibold">Faqat Android app'da</p>
          <p className="text-sm">
            Bluetooth ESC/POS printer faqat o'rnatilgan Android ilovada ishlaydi. Brauzerda yoki PWA'da window.print() (HTML chek)
            ishlatiladi.
          </p>
        </div>
      </div>
    </Card>
  )
}

function PrinterCard() {
  const { device, state } = usePrinterStatus()
  const width = usePrinterWidth()
  const search = usePrinterSearch('Qidiruvda xatolik yuz berdi')
  const { connecting, connect } = useConnectPrinter()
  const [isTesting, setIsTesting] = useState(false)
  const connected = state === 'connected'
  const address = device?.address
  useEffect(() => {
    if (address) void connectAgain()
  }, [address])

  async function choose(chosen: PrinterDevice) {
    if (await connect(chosen)) search.stop()
  }

  async function test() {
    setIsTesting(true)
    try {
      await printTest()
      notify.success('Test chek yuborildi ✅', latestOnly)
    } catch (error) {
      notify.error(messageOf(error), latestOnly)
    }
    setIsTesting(false)
  }

  async function disconnect() {
    await disconnectDevice()
    notify.success('Printer uzildi', latestOnly)
  }

  return (
    <Card className="grid gap-3">
      <StateOfPrinter device={device} connected={connected} />
      {device && (
        <div className="flex flex-wrap items-center gap-2">
          <DeviceText device={device} unnamed="BT Printer" />
          {connected ? (
            <Button variant="outline" size="small" onClick={disconnect}>
              Uzish
            </Button>
          ) : (
            <Button size="small" busy={connecting === device.address} disabled={Boolean(connecting)} onClick={() => choose(device)}>
              Ulanish
            </Button>
          )}
          <ForgetButton />
        </div>
      )}
      <div className="flex items-center justify-between gap-3">
        <span aria-hidden>Kenglik:</span>
        <Segmented
          label="Kenglik"
          value={String(width)}
          onChange={(chosen) => setPrinterWidth(chosen === '80' ? 80 : 58)}
          options={[
            { value: '58', label: '58mm' },
            { value: '80', label: '80mm' },
          ]}
          className="w-40"
        />
      </div>
      <Button variant="quiet" onClick={search.isSearching ? search.stop : search.start}>
        {search.isSearching ? <Spinner /> : <Search aria-hidden />}
        {search.isSearching ? "To'xtatish" : 'Qurilmalarni qidirish'}
      </Button>
      {search.isSearching && <p className="text-center text-ink-3 text-sm">Qidirilmoqda... (20 soniyagacha)</p>}
      {search.devices.length > 0 && (
        <div className="max-h-72 overflow-y-auto rounded-field border">
          {search.devices.map((found) => (
            <button
              key={found.address}
              type="button"
              disabled={Boolean(connecting)}
              onClick={() => choose(found)}
              className="list-row w-full text-left active:bg-sunken disabled:opacity-60"
            >
              <DeviceText device={found} unnamed="Noma'lum qurilma" />
              {connecting === found.address && <Spinner />}
              {connecting !== found.address && device?.address === found.address && (
                <Check aria-label="Tanlangan" className="text-success" />
              )}
            </button>
          ))}
        </div>
      )}
      {search.state === 'finished' && search.devices.length === 0 && (
        <p className="text-ink-2 text-sm">
          Printer topilmadi — printer yoqilganini, zaryadlanganini va telefon yaqinida ekanini tekshirib, qayta qidiring.
        </p>
      )}
      {device && (
        <div className="grid gap-1.5">
          <Button busy={isTesting} disabled={!connected} onClick={test}>
            <Printer aria-hidden />
            Test chek chop etish
          </Button>
          {!connected && <p className="text-center text-ink-3 text-sm">Avval printerga ulang — keyin test chek yuboriladi</p>}
        </div>
      )}
    </Card>
  )
}

/** Whoever opens this card wants to print. At the start the printer may have been off. */
async function connectAgain() {
  const device = getSavedDevice()
  if (!device || (await isConnected()) || getPrinterStatus().state === 'connecting') return
  try {
    await connectDevice(device.address)
    notify.success(`Printer avtomatik ulandi: ${device.name || device.address}`, latestOnly)
  } catch {
    // The card shows that it is not connected.
  }
}

function DeviceText({ device, unnamed }: { device: PrinterDevice; unnamed: string }) {
  return (
    <span className="min-w-0 flex-1">
      <span className="block font-semibold wrap-anywhere">{device.name || unnamed}</span>
      <span className="block text-ink-3 text-sm">{device.address}</span>
    </span>
  )
}

function StateOfPrinter({ device, connected }: { device: PrinterDevice | null; connected: boolean }) {
  const { badge, tone, title, text } = describe(device, connected)
  return (
    <>
      <div className="flex items-center justify-between gap-3">
        <h2 className="font-bold text-lg">Bluetooth printer</h2>
        <Badge tone={tone}>{badge}</Badge>
      </div>
      <div className={classes('rounded-field p-3', `tone-${tone}`)}>
        <p className="font-semibold wrap-anywhere">{title}</p>
        <p className="text-sm">{text}</p>
      </div>
    </>
  )
}

function describe(device: PrinterDevice | null, connected: boolean): { badge: string; tone: Tone; title: string; text: string } {
  if (!device) {
    const text = 'Pastdan qurilmalarni qidirib, printeringizni tanlang'
    return { badge: 'Tanlanmagan', tone: 'neutral', title: 'Printer tanlanmagan', text }
  }
  const name = device.name || 'BT Printer'
  if (connected) {
    const text = `Cheklar shu printerga yuboriladi · ${device.address}`
    return { badge: 'Ulangan', tone: 'success', title: `${name} ulangan`, text }
  }
  const text = 'Printer yoqilganini tekshirib "Ulanish" tugmasini bosing'
  return { badge: 'Ulanmagan', tone: 'warning', title: `${name} ulanmagan`, text }
}

function ForgetButton() {
  const [isAsking, setIsAsking] = useState(false)

  function forget() {
    setIsAsking(false)
    setSavedDevice(null)
    void disconnectDevice()
    notify.success('Printer unutildi', latestOnly)
  }

  return (
    <>
      <Button variant="link" size="icon" aria-label="Unutish" title="Unutish" onClick={() => setIsAsking(true)}>
        <Trash2 aria-hidden />
      </Button>
      <AlertDialog
        open={isAsking}
        onOpenChange={setIsAsking}
        title="Printerni unutish?"
        description="Saqlangan printer o'chiriladi. Chek chop etishdan oldin qaytadan ulanish kerak bo'ladi."
        confirmLabel="Unutish"
        destructive
        onConfirm={forget}
      />
    </>
  )
}
