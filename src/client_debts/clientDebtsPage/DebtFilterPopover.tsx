import { ListFilter } from 'lucide-react'
import { useStaffChoices } from '#/core/query/referenceData'
import { Button } from '#/core/ui/Button'
import { Field } from '#/core/ui/form/Field'
import { Select } from '#/core/ui/form/Select'
import { Popover, PopoverContent, PopoverTrigger } from '#/core/ui/Popover'
import { countFilters, type DebtFilters, NO_FILTERS } from './creditBook'

type DebtFilterPopoverProps = {
  filters: DebtFilters
  onChange: (filters: DebtFilters) => void
  employees: readonly { user_id: string | null; ism: string; branch_id: string | null }[]
  branches: readonly { id: string; nom: string }[]
  showEmployee: boolean
  showBranch: boolean
}

const STATUSES = [
  { value: 'all', label: 'Barchasi' },
  { value: 'active', label: 'Faol' },
  { value: 'due_today', label: 'Bugun muddat' },
  { value: 'overdue', label: "Muddati o'tgan" },
] as const

/** Narrows the debts from which clients and sums are made. */
export function DebtFilterPopover({ filters, onChange, employees, branches, showEmployee, showBranch }: DebtFilterPopoverProps) {
  const count = countFilters(filters)
  const change = (changes: Partial<DebtFilters>) => onChange({ ...filters, ...changes })
  const colleagues = useStaffChoices(employees)
  return (
    <Popover>
      <PopoverTrigger asChild>
        <Button variant="outline" size="icon" aria-label={count > 0 ? `Filter: ${count}` : 'Filter'} title="Filter">
          <ListFilter aria-hidden />
          {count > 0 && (
            <span className="absolute -top-1.5 -right-1.5 grid size-5 place-items-center rounded-full bg-primary text-white text-xs">
              {count}
            </span>
          )}
        </Button>
      </PopoverTrigger>
      <PopoverContent aria-label="Filter" align="end" className="grid w-72 gap-4">
        <Field label="Holat">
          <Select value={filters.status} onChange={(status) => change({ status })} options={STATUSES} />
        </Field>
        {showEmployee && (
          <Field label="Xodim">
            <Select
              value={filters.employee}
              onChange={(employee) => change({ employee })}
              options={[{ value: 'all', label: 'Barcha xodim' }, { value: 'mine', label: 'Men' }, ...colleagues]}
            />
          </Field>
        )}
        {showBranch && (
          <Field label="Filial">
            <Select
              value={filters.branch}
              onChange={(branch) => change({ branch })}
              options={[{ value: 'all', label: 'Barcha filial' }, ...branches.map(({ id, nom }) => ({ value: id, label: nom }))]}
            />
          </Field>
        )}
        {count > 0 && (
          <Button variant="quiet" size="small" onClick={() => onChange(NO_FILTERS)}>
            Tozalash
          </Button>
        )}
      </PopoverContent>
    </Popover>
  )
}
