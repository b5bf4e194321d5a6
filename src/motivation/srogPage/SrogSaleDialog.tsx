import { useState } from 'react'
import { toAmount } from '#/core/money'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Textarea } from '#/core/ui/form/Textarea'
import { Notice } from '#/core/ui/Notice'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { toast } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import { formatBonus } from '../bonusFigures'
import { DialogFigures } from '../transfer/DialogFigures'
import { type SrogCampaign, srogBonus } from './srogCampaign'
import { recordSrogSale } from './srogWrites'

type SrogSaleDialogProps = {
  /** Open while there is one. */
  campaign: SrogCampaign | undefined
  userId: string
  onClose: () => void
  onSold: () => void
}

/** Records what somebody has sold of a quick sale. */
export function SrogSaleDialog({ campaign, userId, onClose, onSold }: SrogSaleDialogProps) {
  const shown = useLastShown(campaign)
  const open = campaign !== undefined
  const { save, isSaving } = useSaveOnce(recordSrogSale, { name: 'srog_sale', open, about: (entry) => entry.campaignId, beside: ['note'] })

  async function sell(amount: number, note: string) {
    const result = await save({ campaignId: shown?.id ?? '', amount, note, userId })
    if (!result) return
    if (!result.ok) return toast({ title: result.title, description: result.description, destructive: true })
    if ('earlier' in result) tellEarlier(result.stands, result.earlier)
    else {
      const title = result.isLast ? '🎉 Kampaniya yakunlandi' : '✅ Sotuv qabul qilindi'
      toast({ title, description: `Bonus: +${formatBonus(result.bonus)} so'm` })
    }
    onClose()
    onSold()
  }

  return (
    <Dialog open={open} onOpenChange={(next) => !next && !isSaving && onClose()}>
      <DialogContent>{shown && <SaleForm campaign={shown} isSaving={isSaving} onSell={sell} onCancel={onClose} />}</DialogContent>
    </Dialog>
  )
}

type SaleFormProps = {
  campaign: SrogCampaign
  isSaving: boolean
  onSell: (amount: number, note: string) => void
  onCancel: () => void
}

/** Empty at every opening. */
function SaleForm({ campaign, isSaving, onSell, onCancel }: SaleFormProps) {
  const [typed, setTyped] = useState('')
  const [note, setNote] = useState('')
  const amount = toAmount(typed)
  return (
    <>
      <DialogHeader>
        <DialogTitle className="wrap-anywhere">🔥 {campaign.title}</DialogTitle>
      </DialogHeader>
      <DialogFigures
        figures={[
          { label: 'Qoldiq', value: formatBonus(campaign.remaining_amount) },
          { label: 'Bonus', value: `${campaign.bonus_pct}%` },
        ]}
      />
      <Field
        label="Sotilgan summa"
        hint={
          amount > 0 && (
            <span className="font-semibold text-success">
              Sizning bonusingiz: +{formatBonus(srogBonus(amount, campaign.bonus_pct))} so'm
            </span>
          )
        }
      >
        <MoneyInput
          data-autofocus
          placeholder="500 000"
          value={typed}
          disabled={isSaving}
          onChange={setTyped}
          className="h-14 font-bold text-xl"
        />
      </Field>
      <Field label="Izoh">
        <Textarea rows={2} value={note} disabled={isSaving} onChange={(event) => setNote(event.target.value)} />
      </Field>
      <Notice
        tone="neutral"
        className="py-3"
        title={
          <span className="font-normal text-sm">
            {'\u2139\ufe0f'} Sotuv atomik tarzda yoziladi — qoldiq hech qachon minusga tushmaydi. Bu sotuvlar umumiy savdoga qo'shilmaydi.
          </span>
        }
      />
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onCancel}>
          Bekor
        </Button>
        <Button disabled={isSaving} onClick={() => onSell(amount, note)}>
          {isSaving ? 'Saqlanmoqda...' : 'Sotish'}
        </Button>
      </DialogFooter>
    </>
  )
}
