/*
 * Shows a debt entry form with a recoverable draft, a signature and a success overlay, and sends
 * nothing to a server. The three text fields live in one values object, which the draft hook
 * receives on each render; the date and signature are separate states outside the draft. Signing
 * enables the save button, and saving clears the draft, resets the text fields and opens the
 * overlay.
 */
import { useState } from 'react'
import { parseYmd } from '#/core/days'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { AutoSaveIndicator } from '#/core/ui/form/AutoSaveIndicator'
import { DraftRecoveryBanner } from '#/core/ui/form/DraftRecoveryBanner'
import { Field } from '#/core/ui/form/Field'
import { FormAttentionMessage } from '#/core/ui/form/FormAttentionMessage'
import { FormScrollContainer } from '#/core/ui/form/FormScrollContainer'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { NativeDateField } from '#/core/ui/form/NativeDateField'
import { PhoneInput } from '#/core/ui/form/PhoneInput'
import { SignaturePad } from '#/core/ui/form/SignaturePad'
import { useFormDraft } from '#/core/ui/form/useFormDraft'
import { ValidationIcon } from '#/core/ui/form/ValidationIcon'
import { validatePositiveAmount } from '#/core/ui/form/validators'
import { SuccessOverlay } from '#/core/ui/SuccessOverlay'
import { useToday } from '#/core/useToday'
import { Section } from './Section'

/**
 * Serves as the initial values, as the reset after saving and as the base under a recovered draft,
 * so a new text field has to be added here first. Its type also limits which keys change accepts.
 */
const EMPTY = { amount: '', client: '', phone: '' }

export function FormControls() {
  const [values, setValues] = useState(EMPTY)
  const [day, setDay] = useState(() => new Date())
  const [signature, setSignature] = useState<string | null>(null)
  const [isSaved, setIsSaved] = useState(false)
  const draft = useFormDraft('kit_debt', values)
  // Merges into the values of the current render, so two calls in one event handler would keep
  // just the second field.
  const change = (field: Partial<typeof EMPTY>) => setValues({ ...values, ...field })

  const save = () => {
    draft.clearDraft()
    setValues(EMPTY)
    setIsSaved(true)
  }
  // Spreading over EMPTY keeps a string in fields the draft lacks, and the inputs stay controlled.
  // The draft is read before it is accepted.
  const recover = () => {
    setValues({ ...EMPTY, ...draft.getDraft() })
    draft.acceptDraft()
  }

  // The date limit calls useToday inside the markup, so that field must not become conditional:
  // hooks have to run in the same order on each render.
  return (
    <Section title="Qarz yozish">
      <DraftRecoveryBanner draft={draft} onRecover={recover} />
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
            <NativeDateField value={day} onChange={setDay} max={parseYmd(useToday())} />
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
