import { classes } from '#/core/ui/classes'
import { CONTRACT_STATUS_LABELS, type ContractStatus, type ContractTab, countContracts, type ListedContract } from './contracts'

const STATES = Object.keys(CONTRACT_STATUS_LABELS) as ContractStatus[]
const TABS: { value: ContractTab; label: string }[] = [
  { value: 'all', label: 'Hammasi' },
  ...STATES.map((value) => ({ value, label: CONTRACT_STATUS_LABELS[value].tab })),
]

type ContractTabsProps = { contracts: readonly ListedContract[] | undefined; value: ContractTab; onChange: (tab: ContractTab) => void }

/** The states with their numbers: four to a row, or fewer where the phone's letters are large. */
export function ContractTabs({ contracts, value, onChange }: ContractTabsProps) {
  return (
    <fieldset aria-label="Holat" className="card grid grid-cols-[repeat(auto-fit,minmax(8.5ch,1fr))] gap-1 p-1">
      {TABS.map((tab) => (
        <button
          key={tab.value}
          type="button"
          aria-pressed={tab.value === value}
          onClick={() => onChange(tab.value)}
          className={classes(
            'flex min-h-12 flex-col items-center justify-center whitespace-nowrap rounded-field font-medium text-xs',
            tab.value === value ? 'tone-primary' : 'text-ink-2 active:bg-sunken',
          )}
        >
          {tab.label}
          <span className="font-bold text-base">{contracts ? countContracts(contracts, tab.value) : '…'}</span>
        </button>
      ))}
    </fieldset>
  )
}
