/*
 * Collects a new transfer and asks the backend for it. useTransferTargets supplies the branches
 * with their reserves, TransferForm holds the choices and works out whether they can be sent, and
 * NewTransferDialog saves the entry and decides about closing. The entry goes up through onSubmit,
 * and the result goes on to the parent through onResult. The form keeps ids alone and looks the
 * branches up again at every render, so it works with the newest balances, and a branch that has
 * left the list no longer counts as chosen.
 */
import { useQuery } from '@tanstack/react-query'
import { ArrowLeftRight } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { joinReads } from '#/core/query/joinReads'
import { useBranches } from '#/core/query/referenceData'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { FailedState } from '#/core/ui/FailedState'
import { Field } from '#/core/ui/form/Field'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { RequiredMark } from '#/core/ui/form/RequiredMark'
import { Textarea } from '#/core/ui/form/Textarea'
import { Waiting } from '#/core/ui/Waiting'
import { reservesQuery } from '../reserve/reserveQueries'
import { BranchTiles } from './BranchTiles'
import type { Viewer } from './transferModel'
import { type TransferTarget, transferTargetsQuery } from './transferQueries'
import { askForTransfer, type TransferEntry, type TransferResult } from './transferWrites'

type NewTransferDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  viewer: Viewer
  /** Tells the user how it went. */
  onResult: (result: TransferResult) => void
}

/** One branch asks to send another a part of its reserve. */
export function NewTransferDialog({ open, onOpenChange, viewer, onResult }: NewTransferDialogProps) {
  const { save, isSaving } = useSaveOnce(askForTransfer, { name: 'transfer_new', about: null, beside: ['note'], open })
  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>
            <ArrowLeftRight aria-hidden className="mr-2 inline size-5 -translate-y-0.5 text-primary" />
            Yangi transfer
          </DialogTitle>
          <DialogDescription className="text-sm">
            Summa qabul qiluvchi tasdiqlaguncha balansdan ayrilmaydi — "Kutilmoqda" holatda turadi.
          </DialogDescription>
        </DialogHeader>
        <TransferForm
          viewer={viewer}
          isSaving={isSaving}
          onCancel={() => onOpenChange(false)}
          onSubmit={async (entry) => {
            const result = await save(entry)
            // Without a result the dialog stays open and reports nothing. A failed result is
            // reported, but the form keeps its entries.
            if (!result) return
            onResult(result)
            if (result.ok) onOpenChange(false)
          }}
        />
      </DialogContent>
    </Dialog>
  )
}

type TransferFormProps = { viewer: Viewer; isSaving: boolean; onCancel: () => void; onSubmit: (entry: TransferEntry) => void }

/** Empty at every opening. */
function TransferForm({ viewer, isSaving, onCancel, onSubmit }: TransferFormProps) {
  const { targets, isLoading, isError, retry } = useTransferTargets()
  const [chosenSender, setChosenSender] = useState('')
  const [receiverId, setReceiverId] = useState('')
  const [typed, setTyped] = useState('')
  const [note, setNote] = useState('')

  // A manager finds at most his own branch here, and none while its reserve is not set up; the
  // form then shows the warning in place of the tiles.
  const senders = targets.filter((target) => target.is_initialized && (viewer.isDirector || target.branch_id === viewer.ownBranchId))
  // A manager's sender is fixed, so his tile gets no onChange below. A director starts with the
  // empty text, which matches no branch.
  const senderId = viewer.isDirector ? chosenSender : (viewer.ownBranchId ?? '')
  const sender = senders.find(({ branch_id }) => branch_id === senderId)
  // Branches that are not set up stay in this list and appear as locked tiles, so the user sees
  // why they cannot be chosen.
  const receivers = targets.filter(({ branch_id }) => branch_id !== senderId)
  // Looked up among the receivers, not among all targets, so the sender can never be found as its
  // own receiver.
  const receiver = receivers.find(({ branch_id }) => branch_id === receiverId)
  const amount = toAmount(typed)
  // Null means that the balance is not known, which is different from 0: the hint is hidden and
  // the amount is not compared.
  const balance = sender?.current_balance ?? null
  // The whole balance may be sent: with 500 000 in reserve, 500 000 passes and 500 001 is too
  // much. With a balance of 0 any positive amount is too much.
  const isTooMuch = balance !== null && amount > balance
  // The receiver is tested again although its tile is locked, because a refreshed list can change
  // a branch that was already chosen.
  const canSend = targets.length >= 2 && sender && receiver?.is_initialized && amount > 0 && !isTooMuch

  // These returns have to stay below the hooks above, since React needs the same hooks in the same
  // order at every render.
  if (isLoading) return <Waiting label="Yuklanmoqda..." />
  if (isError) return <FailedState title="Filiallar yuklanmadi" onRetry={retry} />
  return (
    <>
      {targets.length < 2 && <p className="font-medium text-warning">Kamida 2 ta filial bo'lishi kerak</p>}
      <Choice label="Qaysi filialdan">
        {senders.length === 0 ? (
          <p className="text-warning">Qoldig‘i sozlangan filial yo'q — avval filial qoldig‘ini ishga tushiring</p>
        ) : (
          <BranchTiles
            label="Qaysi filialdan"
            targets={senders}
            value={senderId}
            disabled={isSaving}
            onChange={
              viewer.isDirector
                ? (id) => {
                    // A new sender clears the receiver, which may be the very branch that now
                    // sends. The user then chooses again from the new list.
                    setChosenSender(id)
                    setReceiverId('')
                  }
                : undefined
            }
          />
        )}
      </Choice>
      <Choice label="Qaysi filialga">
        {sender ? (
          <BranchTiles label="Qaysi filialga" targets={receivers} value={receiverId} disabled={isSaving} onChange={setReceiverId} />
        ) : (
          <p className="text-ink-3">Avval yuboruvchi filialni tanlang</p>
        )}
        {receiver && !receiver.is_initialized && <p className="text-destructive">Qabul qiluvchi filial qoldig‘i sozlanmagan</p>}
      </Choice>
      <Field
        label="Summa (so'm)"
        required
        hint={
          balance !== null && (
            <>
              Joriy balans: {fmtSom(balance)}
              {isTooMuch && <span className="font-medium text-destructive"> — yetarli emas!</span>}
            </>
          )
        }
      >
        <MoneyInput value={typed} onChange={setTyped} disabled={isSaving} className="h-14 font-semibold text-xl" />
      </Field>
      <Field label="Izoh (ixtiyoriy)">
        <Textarea
          rows={2}
          placeholder="Masalan: tovar ko'chirish"
          value={note}
          disabled={isSaving}
          onChange={(event) => setNote(event.target.value)}
        />
      </Field>
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onCancel}>
          Bekor qilish
        </Button>
        <Button busy={isSaving} disabled={!canSend} onClick={() => onSubmit({ from: senderId, to: receiverId, amount, note: note.trim() })}>
          Transfer qilish
        </Button>
      </DialogFooter>
    </>
  )
}

/**
 * The label is a plain paragraph, tied to no control. For screen readers BranchTiles repeats the
 * same text as the name of its fieldset, so both have to be changed together.
 */
function Choice({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="grid gap-2 text-sm">
      <p className="label">
        {label}
        <RequiredMark />
      </p>
      {children}
    </div>
  )
}

/** Asked for at every opening. Without an answer the branches that the page knows serve, with the reserves that the user may see. */
function useTransferTargets() {
  const asked = useQuery(transferTargetsQuery)
  // The reads behind the fallback start together with the main one, not after its failure, so the
  // fallback may be ready when it is needed.
  const known = joinReads({ branches: useBranches(), reserves: useQuery(reservesQuery) })
  // Stays undefined until the known branches and reserves are there. An empty list is an answer
  // too and does not count as an error below.
  const fromPage = known.data?.branches.map(({ id, nom }): TransferTarget => {
    const reserve = known.data?.reserves.find(({ branch_id }) => branch_id === id)
    // A reserve counts as set up with an initial amount above 0. A branch without a row gets a
    // null balance, which the form treats as unknown.
    return { branch_id: id, nom, is_initialized: toAmount(reserve?.initial_amount) > 0, current_balance: reserve?.current_balance ?? null }
  })
  // While the main read has no answer yet the form waits, even if the fallback is ready; otherwise
  // the tiles could change under the user's hand. Once there is data, a repeated read runs in the
  // background and the form stays.
  const isAsking = asked.isPending || (asked.isFetching && !asked.data)
  return {
    targets: asked.data ?? fromPage ?? [],
    isLoading: isAsking,
    isError: !isAsking && !asked.data && !fromPage,
    // Renews both sources, because the error shows only when neither has anything to offer.
    retry: () => {
      void asked.refetch()
      known.refetch()
    },
  }
}
