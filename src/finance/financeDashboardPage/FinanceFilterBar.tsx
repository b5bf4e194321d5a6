import { Building2, CreditCard, type LucideIcon, RefreshCw } from 'lucide-react'
import { Button } from '#/core/ui/Button'
import { Chip } from '#/core/ui/Chip'
import { Checkbox } from '#/core/ui/form/Checkbox'
import { Popover, PopoverContent, PopoverTrigger } from '#/core/ui/Popover'
import { ALL_PAYMENT_TYPES, branchLabel, FINANCE_PAYMENT_TYPES, type FinancePaymentType, paymentTypesLabel } from './financeFilter'

type FinanceFilterBarProps = {
  branches: readonly { id: string; nom: string }[]
  branchIds: readonly string[]
  onBranchIds: (ids: readonly string[]) => void
  paymentTypes: readonly FinancePaymentType[]
  onPaymentTypes: (types: readonly FinancePaymentType[]) => void
  onRefresh: () => void
  isFetching: boolean
}

export function FinanceFilterBar(props: FinanceFilterBarProps) {
  const { branches, branchIds, onBranchIds, paymentTypes, onPaymentTypes, onRefresh, isFetching } = props
  return (
    <div className="chip-row">
      <ManyChip
        icon={Building2}
        label={branchLabel(branchIds, branches)}
        title="Filiallar"
        options={branches.map(({ id, nom }) => ({ value: id, label: nom }))}
        chosen={branchIds}
        onChange={onBranchIds}
        all={[]}
      />
      <ManyChip
        icon={CreditCard}
        label={paymentTypesLabel(paymentTypes)}
        title="To'lov turi"
        options={FINANCE_PAYMENT_TYPES}
        chosen={paymentTypes}
        onChange={onPaymentTypes}
        all={ALL_PAYMENT_TYPES}
      />
      <Button variant="link" size="small" disabled={isFetching} onClick={onRefresh}>
        <RefreshCw aria-hidden className={isFetching ? 'animate-spin' : undefined} />
        Yangilash
      </Button>
    </div>
  )
}

type ManyChipProps<Value extends string> = {
  icon: LucideIcon
  label: string
  title: string
  options: readonly { value: Value; label: string }[]
  chosen: readonly Value[]
  onChange: (values: readonly Value[]) => void
  /** What "Barchasi" chooses. */
  all: readonly Value[]
}

/** Opens a list of which any number can be chosen. */
function ManyChip<Value extends string>({ icon: Icon, label, title, options, chosen, onChange, all }: ManyChipProps<Value>) {
  return (
    <Popover>
      <PopoverTrigger asChild>
        <Chip chosen={chosen.length !== all.length}>
          <Icon aria-hidden />
          {label}
        </Chip>
      </PopoverTrigger>
      <PopoverContent aria-label={title} align="start" className="w-72 max-w-[calc(100vw-1.5rem)] pt-2">
        <div className="flex items-center justify-between">
          <h2>{title}</h2>
          <Button variant="link" size="small" onClick={() => onChange(all)}>
            Barchasi
          </Button>
        </div>
        {options.map(({ value, label: name }) => (
          <Checkbox
            key={value}
            label={name}
            checked={chosen.includes(value)}
            onChange={(isChosen) => onChange(isChosen ? [...chosen, value] : chosen.filter((other) => other !== value))}
          />
        ))}
      </PopoverContent>
    </Popover>
  )
}
