import { CircleCheck, X } from 'lucide-react'
import { type DayKey, formatYmd, parseYmd } from '#/core/days'
import { isDirector, isManagerOrDirector, toRole } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { NativeDateField } from '#/core/ui/form/NativeDateField'
import { ValidationIcon } from '#/core/ui/form/ValidationIcon'
import { validatePositiveAmount, validateRequired } from '#/core/ui/form/validators'
import { SourceBranchSelect } from '#/sales/SourceBranchSelect'
import type { ExpenseForm, Refusal } from './expenseForm'

type ExpenseFieldsProps = {
  form: ExpenseForm
  day: DayKey
  categories: readonly string[]
  refusal?: Refusal
  onChange: (entries: Partial<ExpenseForm>) => void
}

export function ExpenseFields({ form, day, categories, refusal, onChange }: ExpenseFieldsProps) {
  const { profile } = useAuth()
  const ownBranchId = profile?.branch_id
  const check = (field: 'category' | 'amount') => ({ checked: [...form.checked, field] })
  const amountCheck = validatePositiveAmount(form.checked.includes('amount') ? form.amount : '')
  const errorOf = (field: Refusal['field']) => (refusal?.field === field ? refusal.text : undefined)
  return (
    <div className="grid gap-4 md:grid-cols-2">
      <SourceBranchSelect
        required
        value={form.source || (ownBranchId ?? '')}
        onChange={(source) => onChange({ source })}
        lockedBranchId={isDirector(profile?.role) ? null : ownBranchId}
        hideDirector={toRole(profile?.role) === 'xodim'}
        error={errorOf('source')}
      />
      <CategoryField
        {...form}
        categories={categories}
        error={errorOf('category')}
        onChange={(entries) => onChange({ ...entries, ...check('category') })}
      />
      <Field label="Miqdor (so'm) *" error={errorOf('amount') || (amountCheck.status === 'invalid' && amountCheck.message)}>
        <MoneyInput
          value={form.amount}
          onChange={(amount) => onChange({ amount })}
          onBlur={() => onChange(check('amount'))}
          // Within the field: a line that comes below it would move the save button away from the finger.
          end={<span>{amountCheck.status === 'valid' && <CircleCheck aria-hidden className="size-5 text-success" />}</span>}
          className="h-14 font-semibold text-xl"
        />
      </Field>
      <Field label="Sana" error={errorOf('day')}>
        <NativeDateField value={parseYmd(day)} onChange={(chosen) => onChange({ day: formatYmd(chosen) })} />
      </Field>
      <Field label="Izoh" className="md:col-span-2">
        <Input
          enterKeyHint="done"
          placeholder="Xarajat haqida"
          value={form.note}
          onChange={(event) => onChange({ note: event.target.value })}
        />
      </Field>
    </div>
  )
}

const NEW_CATEGORY = '+'

type CategoryFieldProps = Pick<ExpenseForm, 'category' | 'isOwnCategory' | 'ownCategory' | 'checked'> &
  Pick<ExpenseFieldsProps, 'categories' | 'onChange'> & { error?: string }

function CategoryField({ category, isOwnCategory, ownCategory, checked, categories, error, onChange }: CategoryFieldProps) {
  const { profile } = useAuth()
  const choose = (chosen: string) => onChange(chosen === NEW_CATEGORY ? { category: '', isOwnCategory: true } : { category: chosen })
  const options = categories.map((name) => ({ value: name, label: name }))
  const ownOption = { value: NEW_CATEGORY, label: '+ Yangi tur', apart: true }
  return (
    <Field
      label="Turi *"
      error={error}
      hint={!isOwnCategory && checked.includes('category') && <ValidationIcon validation={validateRequired(category)} />}
    >
      {isOwnCategory ? (
        <Input
          autoFocus
          placeholder="Yangi tur nomi"
          value={ownCategory}
          onChange={(event) => onChange({ ownCategory: event.target.value })}
          end={
            <Button
              variant="link"
              size="icon"
              aria-label="Ro‘yxatdan tanlash"
              className="-mr-3 text-ink-3"
              onClick={() => onChange({ isOwnCategory: false, ownCategory: '' })}
            >
              <X aria-hidden />
            </Button>
          }
        />
      ) : (
        <ListChoice
          value={category}
          onChange={choose}
          options={isManagerOrDirector(profile?.role) ? [...options, ownOption] : options}
          placeholder="Turini tanlang"
        />
      )}
    </Field>
  )
}
