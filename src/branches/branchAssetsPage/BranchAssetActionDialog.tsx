import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { sumMoney, toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Textarea } from '#/core/ui/form/Textarea'
import { Notice } from '#/core/ui/Notice'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { pendingTransfersQuery } from '../transfersPage/transferQueries'
import {
  ASSET_ACTION_TEXTS,
  type AssetAction,
  type AssetEntry,
  type AssetResult,
  checkAssetEntry,
  expiredGoodsQuery,
  saleEnteredQuery,
} from './assetActions'

type BranchAssetActionDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  branchId: string
  branchName: string
  action: AssetAction
  currentBalance: number
  /** Of the page: an entry that got no answer is known again when the dialog is opened anew. */
  save: (entry: AssetEntry) => Promise<AssetResult | undefined>
  isSaving: boolean
  /** The reserve has changed, or may have. */
  onSuccess: () => void
}

const NOTE_EXAMPLES: Partial<Record<AssetAction, string>> = {
  edit: 'Masalan: inventarizatsiya tuzatildi',
  delete: 'Masalan: filial yopildi',
}

export function BranchAssetActionDialog(props: BranchAssetActionDialogProps) {
  const { open, onOpenChange, branchId, branchName, action, currentBalance, save, isSaving, onSuccess } = props
  const [typed, setTyped] = useState<{ amount: string; balance: number }>()
  const [note, setNote] = useState('')
  const [mistake, setMistake] = useState('')
  const { title, explanation } = ASSET_ACTION_TEXTS[action]
  const [isEdit, isDelete] = [action === 'edit', action === 'delete']
  // Until something is typed the field follows the balance.
  const amount = typed?.amount ?? (isEdit ? String(Math.max(0, Math.round(currentBalance))) : '')
  const hasMoved = isEdit && typed !== undefined && typed.balance !== currentBalance
  const today = useToday()
  const { data: expired } = useQuery({ ...expiredGoodsQuery(branchId, today), enabled: action === 'expired' })
  // Who counts the shelves must know which goods lie elsewhere than in the books.
  const isCount = isEdit || action === 'init'
  const { data: waiting = [] } = useQuery({ ...pendingTransfersQuery, enabled: open && isCount })
  const waitingFor = (side: 'from_branch_id' | 'to_branch_id') =>
    isCount ? sumMoney(waiting.filter((transfer) => transfer[side] === branchId).map(({ amount }) => amount)) : 0
  const [sent, coming] = [waitingFor('from_branch_id'), waitingFor('to_branch_id')]
  // The sale takes the whole day's goods out of the balance, also those that were gone before the count.
  const { data: isSaleEntered } = useQuery({ ...saleEnteredQuery(branchId, today), enabled: open && isCount })
  const hint = isEdit ? `Joriy balans: ${fmtSom(currentBalance)}` : expired && `Shu oy uchun kiritilgan: ${fmtSom(expired)}`

  async function submit() {
    const found = checkAssetEntry(action, amount)
    setMistake(found)
    if (found) return notify.error(found)
    const result = await save({
      branchId,
      action,
      amount: toAmount(amount),
      note: note.trim(),
      seen: action === 'expired' ? (expired ?? 0) : currentBalance,
    })
    if (!result) return
    onSuccess()
    if (!result.ok) return notify.error(result.error)
    if (result.earlier) tellEarlier(result.stands, result.earlier)
    else notify.success(isDelete ? "O'chirildi" : 'Saqlandi')
    onOpenChange(false)
  }

  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle className={isDelete ? 'text-destructive' : undefined}>{title}</DialogTitle>
          <DialogDescription className="text-sm wrap-anywhere">
            <b>{branchName}</b> · {explanation}
          </DialogDescription>
        </DialogHeader>
        {(isEdit || isDelete) && (
          <Notice
            tone={isDelete ? 'destructive' : 'warning'}
            title={
              <span className="font-normal text-sm">
                Bu amal faqat <b>filial balansiga</b> ta'sir qiladi. Savdo, xarajat va tranzaksiya tarixiga <b>TEGMAYDI</b>.
              </span>
            }
          />
        )}
        {sent > 0 && <Notice title={`Yo'lda: ${fmtSom(sent)}, hali balansda`}>Javonda sanagan summangizga uni qo'shing</Notice>}
        {coming > 0 && (
          <Notice title={`Qabul qilinmagan: ${fmtSom(coming)}, hali balansda emas`}>Javonda turgan bo'lsa, uni sanamang</Notice>
        )}
        {isSaleEntered === false && (
          <Notice title="Bugungi savdo hali kiritilmagan">Javonda sanagan summangizga bugun sotilganini qo'shing: savdo uni ayiradi</Notice>
        )}
        {isDelete ? (
          <p className="flex flex-wrap justify-between gap-x-3 rounded-field bg-sunken p-3.5">
            <span className="text-ink-2">Joriy balans:</span>
            <b className="amount">{fmtSom(currentBalance)}</b>
          </p>
        ) : (
          <Field label={isEdit ? "Yangi balans (so'm)" : "Summa (so'm)"} required hint={hint} error={mistake}>
            <MoneyInput
              data-autofocus
              value={amount}
              disabled={isSaving}
              onChange={(next) => {
                setTyped({ amount: next, balance: currentBalance })
                setMistake('')
              }}
              className="h-14 font-semibold text-xl"
            />
          </Field>
        )}
        {hasMoved && (
          <Notice tone="warning" title="Balans hozirgina o'zgardi">
            {fmtSom(typed.balance)} → {fmtSom(currentBalance)}. Kiritgan summangizni tekshiring
          </Notice>
        )}
        <Field label={`Izoh ${isEdit || isDelete ? '(sabab)' : '(ixtiyoriy)'}`}>
          <Textarea
            rows={2}
            placeholder={NOTE_EXAMPLES[action]}
            value={note}
            disabled={isSaving}
            onChange={(event) => setNote(event.target.value)}
          />
        </Field>
        <DialogFooter>
          <Button variant="outline" disabled={isSaving} onClick={() => onOpenChange(false)}>
            Bekor qilish
          </Button>
          <Button variant={isDelete ? 'destructive' : 'primary'} busy={isSaving} onClick={submit}>
            {isDelete ? "Ha, o'chirish" : 'Saqlash'}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
