import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { PhoneInput } from '#/core/ui/form/PhoneInput'
import { Notice } from '#/core/ui/Notice'
import type { FieldsProps } from './FeedbackFields'

export function MedicineFields({ feedback, onChange }: FieldsProps) {
  const text = (name: 'name' | 'medicine' | 'quantity', maxLength: number) => ({
    maxLength,
    value: feedback[name],
    onChange: (event: { target: { value: string } }) => onChange({ [name]: event.target.value }),
  })
  return (
    <>
      <Notice title="Bu dori sotib olishning tasdig‘i emas — faqat dori bo‘yicha so‘rov. Tez orada siz bilan bog‘lanamiz." />
      <Field label="Ismingiz" required>
        <Input {...text('name', 80)} />
      </Field>
      <Field label="Dori nomi" required>
        <Input {...text('medicine', 120)} />
      </Field>
      <Field label="Miqdori" required>
        <Input placeholder="2 dona" {...text('quantity', 40)} />
      </Field>
      <Field label="Telefon raqamingiz" required>
        <PhoneInput value={feedback.phone} onChange={(phone) => onChange({ phone })} />
      </Field>
    </>
  )
}
