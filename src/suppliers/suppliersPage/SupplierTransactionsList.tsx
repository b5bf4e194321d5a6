import { Download, FileText, Pencil, Printer, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { toAmount } from '#/core/money'
import { fmtSom, formatUz } from '#/core/numberFormat'
import { useBranchNames } from '#/core/query/referenceData'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Textarea } from '#/core/ui/form/Textarea'
import { GroupedCollapsibleList } from '#/core/ui/GroupedCollapsibleList'
import { ReasonDialog } from '#/core/ui/ReasonDialog'
import { RecordCards } from '#/core/ui/RecordCards'
import { RecordTable, RecordTableRows } from '#/core/ui/RecordTable'
import type { Column, RecordView, RowAction } from '#/core/ui/recordColumns'
import { useHighlight } from '#/core/ui/useHighlight'
import { useShowsCards } from '#/core/viewport'
import { loadLazySignature, type SupplierTransaction } from '../ledger/ledgerQuery'
import type { SupplierTxKind } from '../supplierDebt'
import type { Outcome, SupplierTxEdit } from './useLedgerActions'

type SupplierTransactionsListProps = {
  transactions: readonly SupplierTransaction[]
  showSupplierName?: boolean
  isDirector?: boolean
  onPrint?: (row: SupplierTransaction) => Promise<unknown>
  onDownload?: (row: SupplierTransaction) => Promise<unknown>
  onEdit?: (row: SupplierTransaction, edit: SupplierTxEdit) => Promise<Outcome>
  onDelete?: (row: SupplierTransaction, reason: string) => Promise<Outcome>
  onViewDocument?: (row: SupplierTransaction) => void
}

const KINDS: Record<SupplierTxKind, { badge: string; word: string; tone: Tone; sign: string }> = {
  qarz: { badge: 'Qarz', word: 'Tovar kelishi', tone: 'destructive', sign: '+' },
  tolov: { badge: "To'lov", word: "To'lov", tone: 'success', sign: '-' },
  qaytarish: { badge: 'Qaytarish', word: 'Qaytarish', tone: 'warning', sign: '-' },
}

/** Ledger rows by how recent their day is. */
export function SupplierTransactionsList(props: SupplierTransactionsListProps) {
  const { transactions, showSupplierName = true, isDirector = false, onPrint, onDownload, onEdit, onDelete, onViewDocument } = props
  const branchNames = useBranchNames()
  const [edited, setEdited] = useState<SupplierTransaction>()
  const [deleted, setDeleted] = useState<SupplierTransaction>()
  const [signature, setSignature] = useState<string | null>(null)
  /** The receipt that is being prepared. */
  const [busy, setBusy] = useState<{ id: string; label: string }>()

  async function showSignature({ id, tasdiqlash_imzo }: SupplierTransaction) {
    setSignature(await loadLazySignature(id, tasdiqlash_imzo).catch(() => null))
  }

  const receiptAction = (
    row: SupplierTransaction,
    label: string,
    icon: RowAction['icon'],
    prepare: (row: SupplierTransaction) => unknown,
  ) => ({
    label,
    icon,
    busy: busy?.id === row.id && busy.label === label,
    async onClick() {
      setBusy({ id: row.id, label })
      await prepare(row)
      setBusy(undefined)
    },
  })

  function actionsOf(row: SupplierTransaction): RowAction[] {
    const actions: (RowAction | false | undefined)[] = [
      onViewDocument && row.tur === 'qarz' && { label: "Hujjatni ko'rish", icon: FileText, onClick: () => onViewDocument(row) },
      onEdit && isDirector && row.tur === 'qarz' && { label: 'Tahrirlash', icon: Pencil, onClick: () => setEdited(row) },
      onDelete && isDirector && { label: "O'chirish", icon: Trash2, destructive: true, onClick: () => setDeleted(row) },
      onPrint && receiptAction(row, 'Chop etish', Printer, onPrint),
      onDownload && receiptAction(row, 'Yuklab olish', Download, onDownload),
    ]
    return actions.filter((action) => Boolean(action)) as RowAction[]
  }

  const sourceOf = (row: SupplierTransaction) =>
    row.tur !== 'qarz' && row.payment_source === 'director' ? (
      <Badge tone="gold">💼 Direktor mablag'i</Badge>
    ) : (
      (branchNames.get(row.branch_id ?? '') ?? '—')
    )
  const view = {
    actions: onPrint || onDownload || onViewDocument || (isDirector && (onEdit || onDelete)) ? actionsOf : undefined,
    showSupplierName,
    sourceOf,
    onSignature: showSignature,
  }

  return (
    <>
      <GroupedCollapsibleList
        items={transactions}
        getDate={(row) => row.sana}
        getAmount={(row) => toAmount(row.miqdor)}
        emptyText="Operatsiya topilmadi"
        renderGroup={(rows) => <LedgerRows rows={rows} {...view} />}
      />
      <Dialog open={signature !== null} onOpenChange={() => setSignature(null)}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>Tasdiqlash imzosi</DialogTitle>
          </DialogHeader>
          {signature && <img src={signature} alt="Imzo" className="w-full rounded-field border bg-white" />}
        </DialogContent>
      </Dialog>
      <Dialog open={edited !== undefined} onOpenChange={() => setEdited(undefined)}>
        <DialogContent>
          {edited && onEdit && (
            <ArrivalEditForm row={edited} onSave={(edit) => onEdit(edited, edit)} onSaved={() => setEdited(undefined)} />
          )}
        </DialogContent>
      </Dialog>
      <ReasonDialog
        open={deleted !== undefined}
        onOpenChange={() => setDeleted(undefined)}
        title="Tranzaksiyani o'chirish"
        description="Ushbu yozuv soft-delete qilinadi va audit jurnaliga yoziladi."
        destructive
        confirmLabel="O'chirish"
        warning={deleted && <DeletedEntry {...deleted} />}
        onConfirm={async (reason) => {
          if (deleted && (await onDelete?.(deleted, reason))?.ok) setDeleted(undefined)
        }}
      />
    </>
  )
}

type LedgerRowsProps = {
  rows: readonly SupplierTransaction[]
  actions?: (row: SupplierTransaction) => RowAction[]
  showSupplierName: boolean
  sourceOf: (row: SupplierTransaction) => React.ReactNode
  onSignature: (row: SupplierTransaction) => void
}

const ROWS_IN_PART = 10

/** One group. Its parts are drawn as they come into sight. */
function LedgerRows({ rows, actions, ...content }: LedgerRowsProps) {
  const showsCards = useShowsCards()
  const highlight = useHighlight()
  const view: RecordView<SupplierTransaction> = {
    actions,
    name: (row) => `${KINDS[row.tur].badge} ${formatUz(toAmount(row.miqdor))}, ${row.sana}`,
    edge: (row) => KINDS[row.tur].tone,
    ...(showsCards ? { card: (row) => <LedgerCard row={row} {...content} /> } : { columns: ledgerColumns(rows, content) }),
  }
  const parts = Array.from({ length: Math.ceil(rows.length / ROWS_IN_PART) }, (_, part) => {
    const own = rows.slice(part * ROWS_IN_PART, (part + 1) * ROWS_IN_PART)
    return { key: own[0]?.id, rows: own, view, isKept: own.some(({ id }) => id === highlight) }
  })
  if (showsCards)
    return (
      <div>
        {parts.map(({ key, ...part }) => (
          <RecordCards key={key} {...part} />
        ))}
      </div>
    )
  return (
    <RecordTable rows={rows} view={view}>
      {parts.map(({ key, ...part }) => (
        <RecordTableRows key={key} {...part} />
      ))}
    </RecordTable>
  )
}

type RowContent = Omit<LedgerRowsProps, 'rows' | 'actions'>

const markupOf = ({ tur, ustama_foiz }: SupplierTransaction) => (tur === 'tolov' ? null : ustama_foiz)

function SignedAmount({ row, unit = '' }: { row: SupplierTransaction; unit?: string }) {
  const isOwed = row.tur === 'qarz'
  return (
    <span className={`amount font-semibold ${isOwed ? 'text-destructive' : 'text-success'}`}>
      {KINDS[row.tur].sign}
      {formatUz(toAmount(row.miqdor))}
      {unit}
    </span>
  )
}

function SignatureLink({ label, onClick }: { label: string; onClick: () => void }) {
  return (
    <button type="button" onClick={onClick} className="relative font-semibold text-primary before:absolute before:-inset-3">
      {label}
    </button>
  )
}

function LedgerCard({ row, showSupplierName, sourceOf, onSignature }: RowContent & { row: SupplierTransaction }) {
  const { badge, tone } = KINDS[row.tur]
  const markup = markupOf(row)
  return (
    <div className="grid gap-1.5">
      <div className="flex flex-wrap items-center gap-x-2">
        <Badge tone={tone}>
          <span aria-hidden className="size-1.5 rounded-full bg-current" />
          {badge}
        </Badge>
        <span className="text-ink-3 text-sm">{row.sana}</span>
        <span className="ml-auto text-base">
          <SignedAmount row={row} />
        </span>
      </div>
      {showSupplierName && <p className="font-semibold wrap-anywhere">{row.suppliers?.nom ?? '—'}</p>}
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1 text-ink-2 text-sm">
        {markup !== null && <Badge>ustama {formatUz(markup)}%</Badge>}
        {row.invoice_number && (
          <Badge tone="primary" className="wrap-anywhere">
            {row.invoice_number}
          </Badge>
        )}
        <span>{sourceOf(row)}</span>
        {row.tasdiqlash_imzo && <SignatureLink label="Imzo" onClick={() => onSignature(row)} />}
      </div>
      {row.sabab && <p className="text-ink-3 text-sm wrap-anywhere">{row.sabab}</p>}
    </div>
  )
}

function ledgerColumns(rows: readonly SupplierTransaction[], { showSupplierName, sourceOf, onSignature }: RowContent) {
  const columns: (Column<SupplierTransaction> | false)[] = [
    { label: 'Sana', value: (row) => row.sana },
    rows.some((row) => row.invoice_number) && {
      label: 'Faktura',
      value: (row) => (row.invoice_number ? <Badge tone="primary">{row.invoice_number}</Badge> : '—'),
    },
    showSupplierName && { label: 'Distribyutor', value: (row) => row.suppliers?.nom ?? '—' },
    { label: 'Turi', value: ({ tur }) => <Badge tone={KINDS[tur].tone}>{KINDS[tur].badge}</Badge> },
    {
      label: 'Summa',
      amount: true,
      value(row) {
        const markup = markupOf(row)
        return (
          <>
            <SignedAmount row={row} unit=" so'm" />
            {markup !== null && <span className="text-ink-3 text-sm"> ({formatUz(markup)}%)</span>}
          </>
        )
      },
    },
    { label: 'Manba', value: sourceOf },
    { label: 'Izoh', value: (row) => <span className="line-clamp-2 max-w-48 wrap-anywhere">{row.sabab || '—'}</span> },
    { label: 'Imzo', value: (row) => (row.tasdiqlash_imzo ? <SignatureLink label="Ko'rish" onClick={() => onSignature(row)} /> : '—') },
  ]
  return columns.filter((column) => column !== false)
}

function DeletedEntry({ tur, miqdor, sana, sabab, suppliers }: SupplierTransaction) {
  return (
    <>
      <span className="block">{suppliers?.nom}</span>
      <span className="block">
        {KINDS[tur].word} — {fmtSom(miqdor)}
      </span>
      <span className="block font-normal text-sm">Sana: {sana}</span>
      {sabab && <span className="block font-normal text-sm">Izoh: {sabab}</span>}
    </>
  )
}

type ArrivalEditFormProps = { row: SupplierTransaction; onSave: (edit: SupplierTxEdit) => Promise<Outcome>; onSaved: () => void }

function ArrivalEditForm({ row, onSave, onSaved }: ArrivalEditFormProps) {
  const [miqdor, setMiqdor] = useState(String(row.miqdor))
  const [sabab, setSabab] = useState(row.sabab ?? '')
  const { save, isSaving } = useSaveOnce(onSave)
  const submit = async () => {
    if ((await save({ miqdor: toAmount(miqdor), sabab }))?.ok) onSaved()
  }
  return (
    <>
      <DialogHeader>
        <DialogTitle>Tovar kelishini tahrirlash</DialogTitle>
        <DialogDescription>{[row.suppliers?.nom, row.sana].filter(Boolean).join(' · ')}</DialogDescription>
      </DialogHeader>
      <Field label="Summa (so'm)" required>
        <MoneyInput value={miqdor} onChange={setMiqdor} className="h-14 font-semibold text-xl" />
      </Field>
      <Field label="Izoh">
        <Textarea value={sabab} onChange={(event) => setSabab(event.target.value)} />
      </Field>
      <DialogFooter>
        <Button busy={isSaving} disabled={toAmount(miqdor) <= 0} onClick={submit}>
          Saqlash
        </Button>
      </DialogFooter>
    </>
  )
}
