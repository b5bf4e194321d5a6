import { memo, useId } from 'react'
import { useProfilesLite } from '#/core/query/referenceData'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { Label } from '#/core/ui/form/Label'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { PickerList } from '#/core/ui/form/PickerList'
import { Loaded } from '#/core/ui/Loaded'

export type CustomerReturnValue = { summa: string; employee_id: string; izoh: string }

type CustomerReturnFieldsProps = {
  value: CustomerReturnValue
  onChange: (value: CustomerReturnValue) => void
  /** Only the staff of this branch are offered. */
  branchId?: string | null
  amountError?: string | false
}

/** What a customer got back for returned goods, who took them, and why. */
export const CustomerReturnFields = memo(function CustomerReturnFields(props: CustomerReturnFieldsProps) {
  const { value, onChange, branchId, amountError } = props
  const change = (fields: Partial<CustomerReturnValue>) => onChange({ ...value, ...fields })
  return (
    <fieldset className="grid gap-4">
      <Field label="Qaytarilgan summa" error={amountError}>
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
  const profiles = useProfilesLite()
  return (
    <div className="grid gap-2">
      <Label htmlFor={id}>Qaytarib olgan xodim</Label>
      <Loaded query={profiles} failedTitle="Xodimlar yuklanmadi">
        {(staff) => (
          <PickerList
            id={id}
            values={[value]}
            onToggle={(chosen) => onChange(chosen === value ? '' : chosen)}
            options={staff
              .filter((profile) => !branchId || profile.branch_id === branchId)
              .flatMap(({ user_id, ism }) => (user_id ? { value: user_id, label: ism } : []))}
            searchPlaceholder="Xodimni qidiring"
            empty="Xodim topilmadi"
            className="max-h-48 rounded-field border"
          />
        )}
      </Loaded>
    </div>
  )
}
