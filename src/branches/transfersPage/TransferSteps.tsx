import { formatDateTime } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { useBranchNames } from '#/core/query/referenceData'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { ReasonDialog } from '#/core/ui/ReasonDialog'
import { useLastShown } from '#/core/ui/useLastShown'
import { EditTransferDialog } from './EditTransferDialog'
import { RejectTransferDialog } from './RejectTransferDialog'
import { sidesOf } from './TransferCard'
import type { TransferStep } from './transferActions'
import type { TransferPair } from './transferModel'
import { cancelTransfer, deleteTransfer, giveBackTransfer, rejectTransfer, type TransferResult } from './transferWrites'
import type { TransferActions } from './useTransferActions'

type TransferStepsProps = {
  /** What the user has begun. */
  begun: { step: TransferStep; pair: TransferPair } | undefined
  actions: TransferActions
  onClose: () => void
}

/** The questions before a transfer changes. They close after a success, and keep what was typed after a failure. */
export function TransferSteps({ begun, actions, onClose }: TransferStepsProps) {
  const shown = useLastShown(begun)
  const branches = useBranchNames()
  if (!shown) return null
  const { pair } = shown
  const which = (
    <b className="block">
      {sidesOf(pair, branches)} · {formatDateTime(pair.created_at)}
    </b>
  )
  const isOpen = (step: TransferStep) => begun?.step === step
  const busy = actions.isBusy(pair)
  const change = async (make: () => Promise<TransferResult>) => {
    if (await actions.run(pair, make)) onClose()
  }
  const groupId = pair.transfer_group_id
  return (
    <>
      {isOpen('reject') && groupId && (
        <RejectTransferDialog
          which={which}
          amount={pair.amount}
          busy={busy}
          onClose={onClose}
          onConfirm={(reason) => void change(() => rejectTransfer(groupId, reason))}
        />
      )}
      {isOpen('edit') && <EditTransferDialog pair={pair} onClose={onClose} onResult={actions.report} />}
      <AlertDialog
        open={isOpen('cancel')}
        onOpenChange={onClose}
        title="Transferni bekor qilish?"
        description={
          <>
            {which}
            {fmtSom(pair.amount)} so'rov bekor qilinadi. Summa hali balansdan ayrilmagan — hech qanday pul harakati bo'lmaydi.
          </>
        }
        cancelLabel="Yo'q"
        confirmLabel="Ha, bekor qilish"
        destructive
        busy={busy}
        onConfirm={() => {
          onClose()
          if (groupId) void actions.run(pair, () => cancelTransfer(groupId))
        }}
      />
      <ReasonDialog
        open={isOpen('reverse')}
        onOpenChange={onClose}
        title="Transferni qaytarish?"
        description="Tasdiqlangan transfer bekor qilinadi: qabul qiluvchi balansidan ayrilib, yuboruvchiga qaytariladi. Kompensatsiya yozuvi tarixda saqlanadi. Faqat direktor."
        warning={
          <>
            <b>{fmtSom(pair.amount)}</b> qaytariladi
            {which}
          </>
        }
        confirmLabel="Qaytarish"
        destructive
        loading={busy}
        onConfirm={(reason) => groupId && change(() => giveBackTransfer(groupId, reason))}
      />
      <ReasonDialog
        open={isOpen('delete')}
        onOpenChange={onClose}
        title="Transferni o'chirish?"
        description="Ikkala filial yozuvi (yuborildi va qabul) yumshoq o'chiriladi. Ikkala filial balansi qayta hisoblanadi. Audit jurnalga yoziladi."
        warning={
          <>
            <b>{fmtSom(pair.amount)}</b>
            {pair.note && ` · ${pair.note}`}
            {which}
          </>
        }
        confirmLabel="O'chirish"
        destructive
        loading={busy}
        onConfirm={(reason) => change(() => deleteTransfer(pair, reason))}
      />
    </>
  )
}
