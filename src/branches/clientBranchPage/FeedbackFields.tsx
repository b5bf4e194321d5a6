import { Star } from 'lucide-react'
import { classes } from '#/core/ui/classes'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { PhoneInput } from '#/core/ui/form/PhoneInput'
import { Textarea } from '#/core/ui/form/Textarea'
import type { PublicEmployee, PublicFeedback } from './publicBranch'

export type FieldsProps = { feedback: PublicFeedback; onChange: (change: Partial<PublicFeedback>) => void }
type FeedbackFieldsProps = FieldsProps & { label: string; placeholder: string; employees?: readonly PublicEmployee[] }

export function FeedbackFields({ feedback, onChange, label, placeholder, employees = [] }: FeedbackFieldsProps) {
  return (
    <>
      {employees.length > 0 && (
        <EmployeeChoice employees={employees} value={feedback.employeeId} onChange={(employeeId) => onChange({ employeeId })} />
      )}
      <Field label={label}>
        <Textarea
          rows={5}
          maxLength={2000}
          placeholder={placeholder}
          value={feedback.message}
          onChange={(event) => onChange({ message: event.target.value })}
        />
      </Field>
      <RatingChoice value={feedback.rating} onChange={(rating) => onChange({ rating })} />
      <Field label="Ismingiz (ixtiyoriy)">
        <Input maxLength={80} value={feedback.name} onChange={(event) => onChange({ name: event.target.value })} />
      </Field>
      <Field label="Telefon (ixtiyoriy)">
        <PhoneInput value={feedback.phone} onChange={(phone) => onChange({ phone })} />
      </Field>
    </>
  )
}

type EmployeeChoiceProps = { employees: readonly PublicEmployee[]; value: string; onChange: (id: string) => void }

/** A second tap takes the choice back. */
function EmployeeChoice({ employees, value, onChange }: EmployeeChoiceProps) {
  return (
    <fieldset className="grid min-w-0 gap-2">
      <legend className="mb-2 font-medium text-sm">Xodimni tanlang (ixtiyoriy)</legend>
      {employees.map(({ user_id, ism, lavozim, avatar_url }) => (
        <button
          key={user_id}
          type="button"
          aria-pressed={user_id === value}
          onClick={() => onChange(user_id === value ? '' : user_id)}
          className={classes(
            'flex min-h-14 items-center gap-3 rounded-field border px-3 py-2 text-left',
            user_id === value && 'border-primary bg-primary-soft outline-1 outline-primary',
          )}
        >
          <EmployeeAvatar name={ism} avatarUrl={avatar_url} />
          <span className="min-w-0">
            <span className="block font-semibold wrap-anywhere">{ism}</span>
            <span className="block text-ink-3 text-sm first-letter:uppercase">{lavozim}</span>
          </span>
        </button>
      ))}
    </fieldset>
  )
}

function RatingChoice({ value, onChange }: { value: number; onChange: (rating: number) => void }) {
  return (
    <fieldset>
      <legend className="mb-1 font-medium text-sm">Baho (ixtiyoriy)</legend>
      <div className="-mx-1.5 flex">
        {[1, 2, 3, 4, 5].map((star) => (
          <button
            key={star}
            type="button"
            aria-label={`${star}/5`}
            aria-pressed={star === value}
            onClick={() => onChange(star === value ? 0 : star)}
            className="grid h-12 max-w-12 flex-1 place-items-center"
          >
            <Star aria-hidden className={classes('size-8', star <= value ? 'fill-gold text-gold' : 'text-edge')} />
          </button>
        ))}
      </div>
    </fieldset>
  )
}
