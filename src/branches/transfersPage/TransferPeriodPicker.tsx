import { Badge } from '#/core/ui/Badge'
import { PeriodFields, periodLabel } from './PeriodFields'
import type { PeriodChoice } from './transferLists'

const CUSTOM_LABEL = 'Sana oralig’i'

type TransferPeriodPickerProps = { value: PeriodChoice; onChange: (value: PeriodChoice) => void }

export function TransferPeriodPicker({ value, onChange }: TransferPeriodPickerProps) {
  return (
    <div className="grid gap-2 border-b px-4 py-3">
      <p className="flex items-center gap-2 font-semibold text-sm">
        Davr <Badge tone="primary">{periodLabel(value, CUSTOM_LABEL)}</Badge>
      </p>
      <PeriodFields value={value} onChange={onChange} customLabel={CUSTOM_LABEL} />
    </div>
  )
}
