import { useState } from 'react'
import { hapticSuccess } from '#/core/haptics'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { Notice } from '#/core/ui/Notice'
import { notify } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import { formatBonus } from '../bonusFigures'
import type { MotivationCampaign } from '../campaign'
import { readSerial } from '../campaigns/readSerial'
import { DialogFigures } from '../transfer/DialogFigures'
import { sellUnit } from './sellUnit'

export type SoldUnit = { is_last: boolean; bonus: number; medicine_name: string; serial_no: number }

type SellBySerialDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  campaign: MotivationCampaign | undefined
  onSold: (unit: SoldUnit) => void
}

/** Sells one unit of a campaign by the number that stands on it. */
export function SellBySerialDialog({ open, onOpenChange, campaign, onSold }: SellBySerialDialogProps) {
  const { user } = useAuth()
  const shown = useLastShown(campaign)
  // An attempt without an answer is remembered until this very unit is sold, whatever is sold in between.
  const { save, isSaving } = useSaveOnce(sellUnit, { name: 'unit_sale', open, about: (entry) => `${entry.campaignId} ${entry.serialNo}` })

  async function sell(typed: string) {
    const serialNo = readSerial(typed)
    if (!shown || !serialNo) return notify.error('Motiv raqamini kiriting', { isQuiet: true })
    const result = await save({ campaignId: shown.id, serialNo, userId: user?.id ?? '' })
    if (!result) return
    if (!result.ok) return notify.error(result.error)
    const { is_last, bonus = shown.bonus_per_unit, medicine_name = shown.medicine_name } = result
    hapticSuccess()
    if (!is_last) notify.success(`№${serialNo} sotildi · +${formatBonus(bonus)} so'm bonus!`)
    onSold({ is_last, bonus, medicine_name, serial_no: serialNo })
    onOpenChange(false)
  }

  return (
    <Dialog open={open && campaign !== undefined} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        {shown && <SellForm campaign={shown} isSaving={isSaving} onCancel={() => onOpenChange(false)} onSell={sell} />}
      </DialogContent>
    </Dialog>
  )
}

type SellFormProps = { campaign: MotivationCampaign; isSaving: boolean; onCancel: () => void; onSell: (serial: string) => void }

/** Empty at every opening. */
function SellForm({ campaign, isSaving, onCancel, onSell }: SellFormProps) {
  const [typed, setTyped] = useState('')
  const serial = readSerial(typed)
  const { total_quantity: total, remaining_quantity: remaining } = campaign
  const bonus = `${formatBonus(campaign.bonus_per_unit)} so'm`
  return (
    <>
      <DialogHeader>
        <DialogTitle>{campaign.medicine_name}</DialogTitle>
      </DialogHeader>
      <DialogFigures
        figures={[
          { label: 'Bonus / dona', value: bonus, className: 'text-gold-ink' },
          { label: 'Qoldi', value: `${formatBonus(remaining)} / ${formatBonus(total)}` },
        ]}
      />
      <Field label="Motiv raqami" hint="Har bir dona uchun noyob raqam. Raqam faqat bir marta ishlatiladi.">
        {/* Units from another branch have numbers above the total, so nothing limits what is typed. */}
        <Input
          data-autofocus
          inputMode="numeric"
          autoComplete="off"
          placeholder={`1 – ${total || '?'}`}
          value={typed}
          disabled={isSaving}
          onChange={(event) => setTyped(event.target.value)}
          className="h-14 font-bold text-xl"
        />
      </Field>
      {serial && (
        <Notice
          tone="success"
          className="py-2.5"
          title={
            <span className="flex flex-wrap justify-between gap-x-3">
              <span className="font-normal">№{serial} · Sizning bonusingiz</span>
              <span className="amount ml-auto">+{bonus}</span>
            </span>
          }
        />
      )}
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onCancel}>
          Bekor
        </Button>
        <Button busy={isSaving} onClick={() => onSell(typed)}>
          Sotish
        </Button>
      </DialogFooter>
    </>
  )
}
