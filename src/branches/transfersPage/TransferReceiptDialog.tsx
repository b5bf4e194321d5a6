import { useQuery } from '@tanstack/react-query'
import { CircleCheck, CircleX, FileDown, Hourglass, Printer, Share2, Undo2 } from 'lucide-react'
import { useRef } from 'react'
import { useExport } from '#/core/files/useExport'
import { fmtSom } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { getPharmacyName } from '#/core/session/pharmacy'
import { ActionRow } from '#/core/ui/ActionRow'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { notify } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import type { TransferNames } from './TransferCard'
import { statusOf, TRANSFER_STATUSES, type TransferPair } from './transferModel'
import {
  printTransferReceipt,
  receiptIdOf,
  saveReceiptPdf,
  shareTransferReceipt,
  transferLink,
  transferReceiptRows,
} from './transferReceipt'

type TransferReceiptDialogProps = { pair: TransferPair | undefined; names: TransferNames; onClose: () => void }

export function TransferReceiptDialog({ pair, names, onClose }: TransferReceiptDialogProps) {
  const shown = useLastShown(pair)
  if (!shown) return null
  return (
    <Dialog open={pair !== undefined} onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Transfer kvitansiyasi</DialogTitle>
        </DialogHeader>
        <Receipt pair={shown} names={names} />
      </DialogContent>
    </Dialog>
  )
}

const SIGNS = { pending: Hourglass, approved: CircleCheck, rejected: CircleX, cancelled: CircleX, reversed: Undo2 }
const loadPdf = async () => saveReceiptPdf

function Receipt({ pair, names }: { pair: TransferPair; names: TransferNames }) {
  const block = useRef<HTMLDivElement>(null)
  const { run, isRunning } = useExport(loadPdf, 'PDF yaratishda xatolik')
  const { data: code } = useQuery(codeQuery(transferLink(pair)))
  const rows = transferReceiptRows(pair, names)
  const { save: print, isSaving: isPrinting } = useSaveOnce(async () => {
    await printTransferReceipt(pair, rows)
    return { ok: true }
  })
  const status = statusOf(pair)
  const Sign = SIGNS[status]

  async function download() {
    if (block.current && (await run(block.current, pair))) notify.success('PDF yuklab olindi')
  }

  return (
    <>
      <div ref={block} className="grid justify-items-center gap-1 rounded-card border bg-white p-4 text-center text-black">
        <p className="font-bold text-lg wrap-anywhere">{getPharmacyName()}</p>
        <p className="text-sm">Transfer kvitansiyasi #{receiptIdOf(pair)}</p>
        {code && <img src={code} alt="QR" className="size-32" />}
        <Sign aria-hidden className="size-6" />
        <p className="amount font-bold text-xl">{fmtSom(pair.amount)}</p>
        <p className="text-sm">· {TRANSFER_STATUSES[status].label}</p>
        <dl className="mt-2 w-full text-left text-sm">
          {rows.map(({ label, value }) => (
            <div key={label} className="flex justify-between gap-4 border-t py-1.5">
              <dt className="shrink-0">{label}</dt>
              <dd className="min-w-0 text-right font-semibold wrap-anywhere">{value}</dd>
            </div>
          ))}
        </dl>
      </div>
      <ActionRow
        isInDialog
        actions={[
          { label: 'PDF', icon: FileDown, busy: isRunning, onClick: download },
          { label: 'Chop etish', icon: Printer, busy: isPrinting, onClick: () => void print(undefined) },
          { label: 'Ulashish', icon: Share2, onClick: () => void shareTransferReceipt(pair, rows) },
        ]}
      />
    </>
  )
}

/** A receipt without its code is still one. */
const codeQuery = (link: string) => ({
  queryKey: ['transfer-code', link],
  queryFn: async () => {
    const { toDataURL } = await import('qrcode')
    return toDataURL(link, { width: 160, margin: 1, color: { dark: '#111111', light: '#ffffff' } })
  },
  staleTime: Number.POSITIVE_INFINITY,
})
