import { Banknote, CreditCard, Landmark, type LucideIcon, Smartphone } from 'lucide-react'
import { type FormEvent, useId, useState } from 'react'
import { sumMoney, toAmount } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Label } from '#/core/ui/form/Label'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Textarea } from '#/core/ui/form/Textarea'
import { CLIENT_PAYMENT_METHODS, type ClientGroup, isOpenDebt } from '../clientDebts'
import type { PaymentEntry, PaymentMethod } from './takePayment'
import { useTakePayment } from './useTakePayment'

type ClientPaymentDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  client: ClientGroup | undefined
  onPaid: (isFullyClosed: boolean) => void
}

/** A client repays: one amount for all his debts, which the backend spreads from the oldest on. */
export function ClientPaymentDialog({ open, onOpenChange, client, onPaid }: ClientPaymentDialogProps) {
  const { save, isSaving } = useTakePayment(client, open)

  async function take(entry: PaymentEntry) {
    const result = await save(entry)
    if (!result) return
    onOpenChange(false)
    onPaid(result.isFullyClosed)
  }

  return (
    <Dialog open={open && client !== undefined} onOpenChange={(next) => !next && !isSaving && onOpenChange(false)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Kirim — qarzni to'lash</DialogTitle>
        </DialogHeader>
        {client && <PaymentForm client={client} isSaving={isSaving} onSave={take} />}
      </DialogContent>
    </Dialog>
  )
}

const METHOD_SIGNS: Record<PaymentMethod, LucideIcon> = { naxt: Banknote, karta: CreditCard, click: Smartphone, bank: Landmark }
const METHODS = Object.keys(CLIENT_PAYMENT_METHODS) as PaymentMethod[]

type PaymentFormProps = { client: ClientGroup; isSaving: boolean; onSave: (entry: PaymentEntry) => Promise<void> }

function PaymentForm({ client, isSaving, onSave }: PaymentFormProps) {
  const id = useId()
  const [typed, setTyped] = useState('')
  const [method, setMethod] = useState<PaymentMethod>('naxt')
  const [note, setNote] = useState('')
  const amount = toAmount(typed)
  const openDebts = client.debts.filter(isOpenDebt)

  function submit(event: FormEvent) {
    event.preventDefault()
    if (amount > 0) void onSave({ gid: client.gid, amount, method, note })
  }

  return (
    <form onSubmit={submit} noValidate className="grid gap-4">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1 rounded-field bg-sunken px-3.5 py-2.5">
        <div className="min-w-0 grow basis-40">
          <p className="font-semibold wrap-anywhere">{client.client_name}</p>
          <p className="text-ink-3 text-sm">{openDebts.length} ta ochiq qarz</p>
        </div>
        <div className="ml-auto text-right">
          <p className="text-ink-3 text-xs">Qoldiq</p>
          <p className="amount font-bold text-destructive text-lg">{formatUz(client.remaining)}</p>
        </div>
      </div>
      <div className="grid gap-2">
        <div className="flex flex-wrap items-center justify-between gap-x-3">
          <Label htmlFor={`${id}-amount`}>To'lov summasi (so'm)</Label>
          <Button variant="link" size="small" onClick={() => setTyped(String(client.remaining))} className="-my-3 -mr-2 ml-auto">
            Hammasini to'lash
          </Button>
        </div>
        <MoneyInput
          id={`${id}-amount`}
          aria-describedby={`${id}-rest`}
          value={typed}
          onChange={setTyped}
          disabled={isSaving}
          data-autofocus
          className="h-14 font-bold text-xl"
        />
        <p id={`${id}-rest`} role="status" className="text-ink-3 text-sm empty:hidden">
          <Consequence amount={amount} remaining={client.remaining} />
        </p>
      </div>
      <fieldset disabled={isSaving} className="min-w-0">
        <legend className="label mb-2">To'lov usuli</legend>
        <div className="grid grid-cols-2 gap-2 min-[380px]:grid-cols-4">
          {METHODS.map((value) => {
            const Sign = METHOD_SIGNS[value]
            return (
              <button
                key={value}
                type="button"
                aria-pressed={value === method}
                onClick={() => setMethod(value)}
                className={classes(
                  'grid min-h-16 place-content-center justify-items-center gap-1 rounded-field border font-medium text-sm',
                  value === method ? 'border-primary bg-primary-soft text-primary' : 'bg-surface text-ink-2',
                )}
              >
                <Sign aria-hidden className="size-5" />
                {CLIENT_PAYMENT_METHODS[value]}
              </button>
            )
          })}
        </div>
      </fieldset>
      <Field label="Izoh">
        <Textarea rows={2} value={note} onChange={(event) => setNote(event.target.value)} disabled={isSaving} />
      </Field>
      <p className="text-ink-3 text-sm">To'lov eng eski qarzdan boshlab yopiladi. Mijozga bitta SMS boradi.</p>
      <DialogFooter>
        <Button type="submit" busy={isSaving} disabled={amount <= 0}>
          Qabul qilish{amount > 0 && ` — ${formatUz(amount)} so'm`}
        </Button>
      </DialogFooter>
    </form>
  )
}

/** What follows from the amount, below its field. */
function Consequence({ amount, remaining }: { amount: number; remaining: number }) {
  if (amount <= 0 || amount > remaining) return null
  if (amount === remaining) return <span className="font-medium text-success">Qarz to'liq yopiladi ✓</span>
  return (
    <>
      To'lovdan keyin qoladi: <span className="amount">{formatUz(sumMoney([remaining, -amount]))} so'm</span>
    </>
  )
}
