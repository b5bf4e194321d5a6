import { type DayKey, formatYmd, parseYmd } from '#/core/days'
import { useBranches } from '#/core/query/referenceData'
import { Field } from '#/core/ui/form/Field'
import { ListChoice, MOST_SELECT_OPTIONS } from '#/core/ui/form/ListChoice'
import { NativeDateField } from '#/core/ui/form/NativeDateField'
import { Picker } from '#/core/ui/form/Picker'
import { Select } from '#/core/ui/form/Select'
import { ValidationIcon } from '#/core/ui/form/ValidationIcon'
import { Loaded } from '#/core/ui/Loaded'
import type { Supplier } from '../ledger/supplierWrites'
import { useSupplierChoices } from '../ledger/useSupplierChoices'
import { matchesSupplierSearch } from './supplierSearch'

// The fields that goods, payments and returns have in common.

type SupplierFieldProps = {
  suppliers: readonly Supplier[]
  value: string
  onChange: (id: string) => void
  disabled?: boolean
}

export function SupplierField({ suppliers, value, onChange, disabled }: SupplierFieldProps) {
  const options = useSupplierChoices(suppliers)
  const choice = { value, onChange, disabled, placeholder: 'Tanlang' }
  return (
    <Field label="Distribyutor" required>
      {options.length > MOST_SELECT_OPTIONS ? (
        <Picker
          {...choice}
          options={options.map(({ supplier, ...option }) => ({ ...option, detail: supplier.telefon ?? undefined }))}
          matches={({ label, detail = null }, search) => matchesSupplierSearch({ nom: label, telefon: detail, izoh: null }, search)}
        />
      ) : (
        <Select {...choice} options={options} />
      )}
    </Field>
  )
}

type BranchFieldProps = {
  /** One alone is chosen by itself. */
  branches: readonly { id: string; nom: string }[]
  isFixed: boolean
  value: string
  onChange: (id: string) => void
}

/** Without the list of branches nobody could pay: it can be read again here. */
export function BranchField(props: BranchFieldProps) {
  return (
    <Loaded query={useBranches()} waiting={null} failedTitle="Filiallar o'qilmadi">
      {() => <BranchChoice {...props} />}
    </Loaded>
  )
}

function BranchChoice({ branches, isFixed, value, onChange }: BranchFieldProps) {
  if (isFixed) return <FixedBranch name={branches.find(({ id }) => id === value)?.nom} />
  return (
    <Field label="Filial" required>
      <ListChoice
        value={value}
        onChange={onChange}
        options={branches.map(({ id, nom }) => ({ value: id, label: nom }))}
        placeholder="Filialni tanlang"
      />
    </Field>
  )
}

function FixedBranch({ name = '—' }: { name?: string }) {
  return (
    <div className="grid gap-2">
      <p className="label">Filial</p>
      <p className="flex min-h-12 flex-wrap items-center gap-x-2 rounded-field bg-sunken px-3.5 py-2">
        <span className="font-medium">{name}</span>
        <span className="text-ink-3 text-sm">(avto-tanlangan)</span>
      </p>
    </div>
  )
}

export function DayField({ day, onChange }: { day: DayKey; onChange: (day: DayKey) => void }) {
  return (
    <Field label="Sana">
      <NativeDateField value={parseYmd(day)} onChange={(date) => onChange(formatYmd(date))} />
    </Field>
  )
}

/** The result of a check below its field, once the user has been there. */
export function Check({ when, ok, text }: { when: boolean; ok: boolean; text: string }) {
  if (!when) return null
  return <ValidationIcon validation={ok ? { status: 'valid', message: 'OK' } : { status: 'invalid', message: text }} />
}
