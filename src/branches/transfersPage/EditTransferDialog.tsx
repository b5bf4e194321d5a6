/*
 * Edits the two sides, the amount and the note of an existing transfer. The fields start from the
 * pair and live in local state until submit hands them to correctTransfer through useSaveOnce. The
 * result goes to the parent through onResult, and the dialog closes itself on success alone.
 */
import { useState } from 'react'
import { toAmount } from '#/core/money'
import { activeBranches, useBranches } from '#/core/query/referenceData'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Picker } from '#/core/ui/form/Picker'
import { Select } from '#/core/ui/form/Select'
import { Textarea } from '#/core/ui/form/Textarea'
import type { TransferPair } from './transferModel'
import { correctTransfer, type TransferEntry, type TransferResult } from './transferWrites'

type EditTransferDialogProps = { pair: TransferPair; onClose: () => void; onResult: (result: TransferResult) => void }

/** The director corrects what a transfer says; the money follows. */
export function EditTransferDialog({ pair, onClose, onResult }: EditTransferDialogProps) {
  // Inactive branches are needed too, or an archived side of this transfer would have no name to
  // show.
  const { data: branches = [] } = useBranches({ includeInactive: true })
  // The state takes the pair on mounting only; a different pair needs a newly mounted dialog.
  const [from, setFrom] = useState(pair.from_branch_id)
  const [to, setTo] = useState(pair.to_branch_id)
  // The field shows whole so'm. This text is kept to tell later whether the amount was touched.
  const shownAmount = String(Math.round(pair.amount))
  const [typed, setTyped] = useState(shownAmount)
  const [note, setNote] = useState(pair.note ?? '')
  const { save, isSaving } = useSaveOnce((entry: TransferEntry) => correctTransfer(pair, entry))
  // An untouched field keeps the exact amount: 1500.4 shows as "1500" and is saved as 1500.4.
  // Reading the text back would lose the fraction when only the note was changed.
  const amount = typed === shownAmount ? pair.amount : toAmount(typed)
  // The receiver list leaves out the sender, but a sender picked afterwards can still equal the
  // receiver. Two empty sides do not count as the same.
  const isSame = from !== '' && from === to
  // A side that was archived since may stay.
  const offered = new Set([...activeBranches(branches).map(({ id }) => id), pair.from_branch_id, pair.to_branch_id])
  const options = branches.filter(({ id }) => offered.has(id)).map(({ id, nom }) => ({ value: id, label: nom }))
  // Eight options or more get the Picker. The name needs its capital, because JSX takes a
  // lowercase tag for an HTML element.
  const Choose = options.length > 7 ? Picker : Select

  async function submit() {
    const result = await save({ from, to, amount, note: note.trim() })
    // Without a result there is nothing to report, and the dialog stays open.
    if (!result) return
    onResult(result)
    // After a failure the dialog stays open with everything that was typed, ready for another try.
    if (result.ok) onClose()
  }

  return (
    <Dialog open onOpenChange={() => !isSaving && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Transferni tahrirlash</DialogTitle>
        </DialogHeader>
        <Field label="Yuboruvchi filial">
          <Choose value={from} onChange={setFrom} options={options} disabled={isSaving} />
        </Field>
        <Field label="Qabul qiluvchi filial" error={isSame && "Filial bir xil bo'lmasligi kerak"}>
          <Choose value={to} onChange={setTo} options={options.filter(({ value }) => value !== from)} disabled={isSaving} />
        </Field>
        <Field label="Summa (so'm)">
          <MoneyInput value={typed} onChange={setTyped} disabled={isSaving} className="h-14 font-semibold text-xl" />
        </Field>
        <Field label="Izoh (ixtiyoriy)">
          <Textarea
            rows={2}
            placeholder="Izoh kiriting"
            value={note}
            disabled={isSaving}
            onChange={(event) => setNote(event.target.value)}
          />
        </Field>
        <DialogFooter>
          <Button variant="outline" disabled={isSaving} onClick={onClose}>
            Bekor qilish
          </Button>
          <Button busy={isSaving} disabled={!from || !to || isSame || amount <= 0} onClick={submit}>
            Saqlash
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
