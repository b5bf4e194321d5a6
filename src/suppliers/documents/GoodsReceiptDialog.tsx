import { Download, FileText, Printer } from 'lucide-react'
import type { ReactNode } from 'react'
import { formatDateTime } from '#/core/days'
import { useExport } from '#/core/files/useExport'
import { getPharmacyName } from '#/core/session/pharmacy'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Figure } from '#/core/ui/Figure'
import { notify, showError } from '#/core/ui/toast'
import { downloadGoodsReceiptPdf, type GoodsReceiptData, goodsReceiptNumber, printGoodsReceipt } from './goodsReceipt'

type GoodsReceiptDialogProps = { open: boolean; onOpenChange: (open: boolean) => void; data?: GoodsReceiptData | null }

/** The paper of a delivery: a look at it, then the printer or a PDF. */
export function GoodsReceiptDialog({ open, onOpenChange, data }: GoodsReceiptDialogProps) {
  if (!data) return null
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <GoodsReceipt {...data} />
      </DialogContent>
    </Dialog>
  )
}

const loadDownload = async () => downloadGoodsReceiptPdf

function GoodsReceipt(data: GoodsReceiptData) {
  const { run, isRunning } = useExport(loadDownload, 'PDF yaratishda xatolik')
  const number = goodsReceiptNumber(data.id, data.sana)

  async function download() {
    if (await run(data)) notify.success('Yuklandi', { description: `${number}.pdf saqlandi` })
  }

  return (
    <>
      <DialogHeader>
        <DialogTitle>
          <FileText aria-hidden className="mr-2 inline size-5 -translate-y-0.5 text-primary" />
          Tovar kelishi hujjati <span className="badge tone-neutral align-middle font-mono">{number}</span>
        </DialogTitle>
      </DialogHeader>
      <div className="grid gap-4 rounded-card border p-4">
        <div className="flex flex-wrap justify-between gap-x-4 gap-y-2 border-b pb-3">
          <div className="min-w-0">
            <p className="font-bold wrap-anywhere">{getPharmacyName().toUpperCase()}</p>
            <p className="text-ink-3 text-sm">Tovar kelishi hujjati (Goods Receipt)</p>
          </div>
          <GoodsReceiptField label="Hujjat raqami" value={<span className="font-mono">{number}</span>} />
        </div>
        <div className="grid grid-cols-2 gap-x-3 gap-y-4">
          <GoodsReceiptField label="Sana (transaction date)" value={data.sana} highlight />
          <GoodsReceiptField label="Summa" value={<Figure value={Math.round(data.amount)} />} highlight />
          <GoodsReceiptField label="Distribyutor" value={data.supplierName} />
          <GoodsReceiptField label="Filial" value={data.branchName} />
          <GoodsReceiptField label="Kim kiritgan" value={data.createdByName + (data.createdByRole && ` (${data.createdByRole})`)} />
          <GoodsReceiptField label="Tizim vaqti" value={formatDateTime(data.createdAt)} subtle />
        </div>
        <div className="whitespace-pre-line border-t pt-3">
          <GoodsReceiptField label="Izoh" value={data.comment || '—'} />
        </div>
      </div>
      <DialogFooter>
        <Button
          variant="outline"
          onClick={() => {
            if (!printGoodsReceipt(data)) showError('Pop-up bloklangan')
          }}
        >
          <Printer aria-hidden />
          Chop etish
        </Button>
        <Button busy={isRunning} onClick={download}>
          <Download aria-hidden />
          PDF yuklab olish
        </Button>
      </DialogFooter>
    </>
  )
}

type GoodsReceiptFieldProps = { label: string; value: ReactNode; highlight?: boolean; subtle?: boolean }

function GoodsReceiptField({ label, value, highlight, subtle }: GoodsReceiptFieldProps) {
  return (
    <div className="min-w-0">
      <p className="text-ink-3 text-xs uppercase">{label}</p>
      <p className={classes('wrap-anywhere', highlight && 'font-bold text-lg text-primary', subtle && 'text-ink-3 text-sm')}>{value}</p>
    </div>
  )
}
