import { Check, Search } from 'lucide-react'
import { memo, useId, useState } from 'react'
import { type ProfileLite, useProfilesLite } from '#/core/query/referenceData'
import { classes } from '#/core/ui/classes'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { Label } from '#/core/ui/form/Label'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Loaded } from '#/core/ui/Loaded'

export type CustomerReturnValue = { summa: string; employee_id: string; izoh: string }

type CustomerReturnFieldsProps = {
  value: CustomerReturnValue
  onChange: (value: CustomerReturnValue) => void
  /** Only the staff of this branch are offered. */
  branchId?: string | null
}

/** What a customer got back for returned goods, who took them, and why. */
export const CustomerReturnFields = memo(function CustomerReturnFields({ value, onChange, branchId }: CustomerReturnFieldsProps) {
  const change = (fields: Partial<CustomerReturnValue>) => onChange({ ...value, ...fields })
  return (
    <fieldset className="grid gap-4">
      <Field label="Qaytarilgan summa">
        <MoneyInput value={value.summa} onChange={(summa) => change({ summa })} end="so'm" />
      </Field>
      <EmployeePicker value={value.employee_id} onChange={(employee_id) => change({ employee_id })} branchId={branchId} />
      <Field label="Izoh">
        <Input
          enterKeyHint="done"
          placeholder="Masalan: dori to‘g‘ri kelmadi"
          value={value.izoh}
          onChange={(event) => change({ izoh: event.target.value })}
        />
      </Field>
    </fieldset>
  )
})

type EmployeePickerProps = { value: string; onChange: (userId: string) => void; branchId?: string | null }

function EmployeePicker({ value, onChange, branchId }: EmployeePickerProps) {
  const id = useId()
  const [search, setSearch] = useState('')
  const profiles = useProfilesLite()
  const wanted = search.trim().toLowerCase()
  const isOffered = (profile: ProfileLite) =>
    profile.user_id && (!branchId || profile.branch_id === branchId) && profile.ism.toLowerCase().includes(wanted)
  return (
    <div className="grid gap-2">
      <Label htmlFor={id}>Qaytarib olgan xodim</Label>
      <Input
        id={id}
        start={<Search aria-hidden />}
        enterKeyHint="next"
        placeholder="Xodimni qidiring"
        value={search}
        onChange={(event) => setSearch(event.target.value)}
      />
      <div className="max-h-48 overflow-y-auto rounded-field border">
        <Loaded query={profiles} failedTitle="Xodimlar yuklanmadi">
          {(all) => <StaffRows staff={all.filter(isOffered)} value={value} onChange={onChange} />}
        </Loaded>
      </div>
    </div>
  )
}

type StaffRowsProps = { staff: readonly ProfileLite[]; value: string; onChange: (userId: string) => void }

function StaffRows({ staff, value, onChange }: StaffRowsProps) {
  if (staff.length === 0) return <p className="px-3.5 py-3 text-ink-3">Xodim topilmadi</p>
  return staff.map(({ id, user_id, ism }) => {
    const isChosen = user_id === value
    return (
      <button
        key={id}
        type="button"
        aria-pressed={isChosen}
        onClick={() => onChange(isChosen ? '' : (user_id ?? ''))}
        className={classes(
          'flex min-h-11 w-full items-center justify-between gap-3 border-t px-3.5 py-2 text-left first:border-t-0',
          isChosen && 'bg-primary-soft font-semibold text-primary',
        )}
      >
        {ism}
        {isChosen && <Check aria-hidden className="size-5 shrink-0" />}
      </button>
    )
  })
}
