import { Printer } from 'lucide-react'
import { useState } from 'react'
import { messageOf } from '#/core/backend/requests'
import { formatDateDmy } from '#/core/days'
import { fmtSignedSom } from '#/core/numberFormat'
import { getPharmacyName } from '#/core/session/pharmacy'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { notify } from '#/core/ui/toast'
import { PrinterConnectDialog } from '#/device/PrinterConnectDialog'
import { isAndroidApp } from '#/device/platform'
import type { DailyReport } from './dailyReport'
import { isPrinterReady, printDailyReportReceipt } from './printDailyReport'
import { dailyReportReceiptLines } from './receiptLines'

/** `buildReport` is there once everything that the receipt tells has been read. */
export function PrintReport({ buildReport }: { buildReport?: () => DailyReport }) {
  const [report, setReport] = useState<DailyReport>()
  const [dialog, setDialog] = useState<'preview' | 'noPrinter' | 'connect'>()
  const [isPrinting, setIsPrinting] = useState(false)
  const close = () => setDialog(undefined)

  function preview() {
    setReport(buildReport?.())
    setDialog('preview')
  }

  async function print(htmlOnly: boolean) {
    if (!report || isPrinting) return
    setIsPrinting(true)
    try {
      setDialog(await printReport(report, htmlOnly))
    } catch (error) {
      notify.error(messageOf(error) || 'Chekni chiqarishda xatolik')
    }
    setIsPrinting(false)
  }

  return (
    <>
      <Button variant="outline" size="small" busy={isPrinting} disabled={!buildReport} onClick={preview}>
        <Printer aria-hidden />
        Pechat
      </Button>
      <Dialog open={dialog === 'preview'} onOpenChange={close}>
        <DialogContent>{report && <ReceiptPreview report={report} isPrinting={isPrinting} onPrint={() => print(false)} />}</DialogContent>
      </Dialog>
      <PrinterNotConnectedDialog
        open={dialog === 'noPrinter'}
        onClose={close}
        onConnect={() => setDialog('connect')}
        onPrintPage={() => {
          close()
          void print(true)
        }}
      />
      <PrinterConnectDialog
        open={dialog === 'connect'}
        onOpenChange={(open) => !open && setDialog((shown) => (shown === 'connect' ? undefined : shown))}
        onConnected={() => setDialog('preview')}
      />
    </>
  )
}

/** Answers the dialog that comes next. */
async function printReport(report: DailyReport, htmlOnly: boolean): Promise<'noPrinter' | undefined> {
  const isWantedOnPrinter = isAndroidApp() && !htmlOnly
  if (isWantedOnPrinter && !(await isPrinterReady())) return 'noPrinter'
  const { viaBluetooth } = await printDailyReportReceipt(report, !isWantedOnPrinter)
  if (viaBluetooth) notify.success('Chek Bluetooth printerga yuborildi')
  else if (isWantedOnPrinter) {
    notify.error("Chop etish amalga oshmadi — printer qog'ozi, quvvati va Bluetooth ulanishini tekshiring. Chop etish oynasi ochildi.")
  }
}

type ReceiptPreviewProps = { report: DailyReport; isPrinting: boolean; onPrint: () => void }

function ReceiptPreview({ report, isPrinting, onPrint }: ReceiptPreviewProps) {
  return (
    <>
      <DialogHeader>
        <DialogTitle>🧾 Chek ko'rinishi</DialogTitle>
      </DialogHeader>
      <div className="rounded-field border bg-white p-3 font-mono text-black text-xs">
        <p className="text-center font-bold">{getPharmacyName()}</p>
        <p className="text-center font-bold">KUNLIK HISOBOT</p>
        <p className="text-center">
          Filial: {report.branchName} · Sana: {formatDateDmy(report.date)}
        </p>
        <dl className="my-2 border-black border-y border-dashed py-2">
          {dailyReportReceiptLines(report).map(({ label, value }, position) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: lines may be alike, and none keeps a state
            <div key={position} className="flex flex-wrap justify-between gap-x-3">
              <dt className="min-w-0 whitespace-pre-wrap wrap-anywhere">{label}</dt>
              <dd className="ml-auto">{value}</dd>
            </div>
          ))}
        </dl>
        <p className="font-bold">UYGA TOPSHIRISHGA QOLDI: {fmtSignedSom(report.remaining)}</p>
      </div>
      <DialogFooter>
        <Button busy={isPrinting} onClick={onPrint}>
          <Printer aria-hidden />
          Chop etish
        </Button>
      </DialogFooter>
    </>
  )
}

type PrinterNotConnectedDialogProps = { open: boolean; onClose: () => void; onConnect: () => void; onPrintPage: () => void }

function PrinterNotConnectedDialog({ open, onClose, onConnect, onPrintPage }: PrinterNotConnectedDialogProps) {
  return (
    <Dialog open={open} onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>🔴 58 mm printer ulanmagan.</DialogTitle>
          <DialogDescription>Printerni ulang yoki telefon/kompyuter orqali oddiy chop eting.</DialogDescription>
        </DialogHeader>
        <DialogFooter>
          <Button variant="link" onClick={onClose}>
            Bekor qilish
          </Button>
          <Button variant="outline" onClick={onPrintPage}>
            Oddiy chop etish
          </Button>
          <Button onClick={onConnect}>Printerni ulash</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
