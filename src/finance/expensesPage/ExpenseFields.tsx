import { X } from 'lucide-react'
import { Link } from 'react-router'
import { type DayKey, formatYmd, parseYmd } from '#/core/days'
import { toAmount } from '#/core/money'
import { isManagerOrDirector } from '#/core/session/roles'
import { Button } from '#/core/ui/Button'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { NativeDateField } from '#/core/ui/form/NativeDateField'
import { ValidationIcon } from '#/core/ui/form/ValidationIcon'
import { validatePositiveAmount, validateRequired } from '#/core/ui/form/validators'
import { SourceBranchSelect } from '#/sales/SourceBranchSelect'
import { TillWarning } from '#/sales/TillWarning'
import { BranchField } from './BranchField'
import { type ExpenseForm, namesBranch, type Refusal, type Spender, sourceLimitsOf, sourceOf, spendingOf } from './expenseForm'

type ExpenseFieldsProps = {
  form: ExpenseForm
  spender: Spender
  day: DayKey
  categories: readonly string[]
  refusal?: Refusal
  onChange: (entries: Partial<ExpenseForm>) => void
}

export function ExpenseFields({ form, spender, day, categories, refusal, onChange }: ExpenseFieldsProps) {
  const check = (field: 'turi' | 'miqdor') => ({ checked: [...new Set([...form.checked, field])] })
  const amountCheck = validatePositiveAmount(form.checked.includes('miqdor') ? form.miqdor : '')
  const { source, branchId } = spendingOf(form, spender)
  const errorOf = (field: Refusal['field']) => (refusal?.field === field ? refusal.text : undefined)
  return (
    <div className="grid gap-4 md:grid-cols-2">
      <SourceBranchSelect
        required
        value={sourceOf(form, spender)}
        onChange={(chosen) => onChange({ source: chosen })}
        {...sourceLimitsOf(spender)}
        error={errorOf('source')}
      />
      {namesBranch(form, spender) && (
        <BranchField value={form.branchId} onChange={(chosen) => onChange({ branchId: chosen })} error={errorOf('branch')} />
      )}
      <CategoryField
        {...form}
        canAdd={isManagerOrDirector(spender.role)}
        categories={categories}
        error={errorOf('turi')}
        onChange={(entries) => onChange({ ...entries, ...check('turi') })}
      />
      <div className="grid content-start gap-2">
        <Field label="Miqdor (so'm) *" error={errorOf('miqdor')} check={<ValidationIcon validation={amountCheck} />}>
          <MoneyInput
            value={form.miqdor}
            onChange={(miqdor) => onChange({ miqdor })}
            onBlur={() => onChange(check('miqdor'))}
            aria-invalid={amountCheck.status === 'invalid' || undefined}
            className="h-14 font-semibold text-xl"
          />
        </Field>
        <TillWarning branchId={source === 'branch' ? branchId : null} amount={toAmount(form.miqdor)} />
      </div>
      <Field label="Sana" error={errorOf('day')}>
        <NativeDateField value={parseYmd(day)} onChange={(chosen) => onChange({ day: formatYmd(chosen) })} className="md:h-14" />
      </Field>
      <Field label="Izoh" className="md:col-span-2">
        <Input
          enterKeyHint="done"
          placeholder="Xarajat haqida"
          value={form.sabab}
          onChange={(event) => onChange({ sabab: event.target.value })}
        />
      </Field>
    </div>
  )
}

/** Who is paid here is paid again there: this form does not ask who he is. */
const PAID_ELSEWHERE = [
  { type: /shifokor|do[ck]tor|vrach/i, what: 'Shifokorning bonusi', page: 'Shifokorlar', path: '/doctors' },
  { type: /bonus/i, what: 'Xodimning bonusi', page: 'Oylik maosh', path: '/salary' },
  { type: /oyli[kg](?! ijara)|maosh|avans|ish haqi/i, what: 'Xodimning oyligi', page: 'Oylik maosh', path: '/salary' },
]

function PaidElsewhere({ what, page, path, canPay }: (typeof PAID_ELSEWHERE)[number] & { canPay: boolean }) {
  return (
    <>
      {what}{' '}
      {canPay ? (
        <>
          "
          <Link to={path} className="font-semibold text-primary underline">
            {page}
          </Link>
          " sahifasida
        </>
      ) : (
        'rahbar orqali'
      )}{' '}
      to'lanadi. Bu yerda yozilgani uning hisobiga tushmaydi.
    </>
  )
}

const NEW_CATEGORY = '+'

type CategoryFieldProps = Pick<ExpenseForm, 'turi' | 'isOwnCategory' | 'customCategory' | 'checked'> &
  Pick<ExpenseFieldsProps, 'categories' | 'onChange'> & { canAdd: boolean; error?: string }

function CategoryField({ canAdd, turi, isOwnCategory, customCategory, checked, categories, error, onChange }: CategoryFieldProps) {
  const choose = (chosen: string) => onChange(chosen === NEW_CATEGORY ? { turi: '', isOwnCategory: true } : { turi: chosen })
  const options = categories.map((name) => ({ value: name, label: name }))
  const elsewhere = PAID_ELSEWHERE.find(({ type }) => type.test(isOwnCategory ? customCategory : turi))
  const ownOption = { value: NEW_CATEGORY, label: '+ Yangi tur', apart: true }
  return (
    <Field
      label="Turi *"
      error={error}
      hint={elsewhere && <PaidElsewhere {...elsewhere} canPay={canAdd} />}
      check={!isOwnCategory && checked.includes('turi') && <ValidationIcon validation={validateRequired(turi)} />}
    >
      {isOwnCategory ? (
        <Input
          autoFocus
          placeholder="Yangi tur nomi"
          value={customCategory}
          onChange={(event) => onChange({ customCategory: event.target.value })}
          end={
            <Button
              variant="link"
              size="icon"
              aria-label="Ro'yxatdan tanlash"
              className="-mr-3 text-ink-3"
              onClick={() => onChange({ isOwnCategory: false, customCategory: '' })}
            >
              <X aria-hidden />
            </Button>
          }
        />
      ) : (
        <ListChoice value={turi} onChange={choose} options={canAdd ? [...options, ownOption] : options} placeholder="Turini tanlang" />
      )}
    </Field>
  )
}
