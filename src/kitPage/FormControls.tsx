import { useState } from 'react'
import { AutoSaveIndicator } from '#/core/ui/AutoSaveIndicator'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { DraftRecoveryBanner } from '#/core/ui/DraftRecoveryBanner'
import { Field } from '#/core/ui/Field'
import { FormAttentionMessage } from '#/core/ui/FormAttentionMessage'
import { FormScrollContainer } from '#/core/ui/FormScrollContainer'
import { Input } from '#/core/ui/Input'
import { MoneyInput } from '#/core/ui/MoneyInput'
import { NativeDateField } from '#/core/ui/NativeDateField'
import { PhoneInput } from '#/core/ui/PhoneInput'
import { SignaturePad } from '#/core/ui/SignaturePad'
import { SuccessOverlay } from '#/core/ui/SuccessOverlay'
import { useFormDraft } from '#/core/ui/useFormDraft'
import { ValidationIcon } from '#/core/ui/ValidationIcon'
import { validatePositiveAmount } from '#/core/ui/validators'
import { Section } from './Section'

const EMPTY = { amount: '', client: '', phone: '' }

export function FormControls() {
  const [values, setValues] = useState(EMPTY)
  const [day, setDay] = useState(new Date())
  const [signature, setSignature] = useState<string | null>(null)
  const [isSaved, setIsSaved] = useState(false)
  const draft = useFormDraft('kit_debt', values)
  const change = (field: Partial<typeof EMPTY>) => setValues({ ...values, ...field })

  const save = () => {
    draft.clearDraft()
    setValues(EMPTY)
    setIsSaved(true)
  }
  const recover = () => {
    setValues({ ...EMPTY, ...draft.getDraft() })
    draft.acceptDraft()
  }

  return (
    <Section title="Qarz yozish">
      {draft.hasDraft && <DraftRecoveryBanner onRecover={recover} onDiscard={draft.clearDraft} />}
      <Card>
        <FormScrollContainer scrollMode="page" extraPadding={0} className="grid gap-4">
          <Field label="Qarz summasi">
            <MoneyInput value={values.amount} onChange={(amount) => change({ amount })} end="so'm" className="font-semibold text-xl" />
          </Field>
          <ValidationIcon validation={validatePositiveAmount(values.amount)} />
          <Field label="Mijoz">
            <Input value={values.client} onChange={(event) => change({ client: event.target.value })} />
          </Field>
          <Field label="Mijoz telefoni">
            <PhoneInput value={values.phone} onChange={(phone) => change({ phone })} />
          </Field>
          <Field label="Qarz sanasi">
            <NativeDateField value={day} onChange={setDay} max={new Date()} />
          </Field>
          <SignaturePad height={160} onSignatureChange={setSignature} />
        </FormScrollContainer>
      </Card>
      <FormAttentionMessage />
      <div className="flex items-center justify-between gap-3">
        <AutoSaveIndicator lastSaved={draft.lastSaved} />
        <Button className="ml-auto" disabled={!signature} onClick={save}>
          Imzolab saqlash
        </Button>
      </div>
      <SuccessOverlay open={isSaved} onClose={() => setIsSaved(false)} />
    </Section>
  )
}
