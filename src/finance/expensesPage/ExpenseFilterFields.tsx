import { type DayKey, formatDateDmy } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { useBranches } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Disclosure } from '#/core/ui/Disclosure'
import { DayPicker } from '#/core/ui/form/DayPicker'
import { Field } from '#/core/ui/form/Field'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { SearchField } from '#/core/ui/SearchField'
import { useIsMobile } from '#/core/viewport'
import { type ExpenseFilters, isFiltered, noFilters } from './expenseFilters'
import type { Author } from './expenseQueries'

type ExpenseFilterFieldsProps = {
  filters: ExpenseFilters
  onChange: (filters: ExpenseFilters) => void
  categories: readonly string[]
  authors: readonly Author[]
  /** Missing until it is read. */
  found: { count: number; sum: number } | undefined
}

type Option = { value: string; label: string }
const ALL = { value: 'all', label: 'Barchasi' }

export function ExpenseFilterFields({ filters, onChange, categories, authors, found }: ExpenseFilterFieldsProps) {
  const { profile } = useAuth()
  const isMobile = useIsMobile()
  const { data: branches = [] } = useBranches({ includeInactive: true })
  const choice = (label: string, field: 'branch' | 'category' | 'author', options: Option[], className?: string) => (
    <Field label={label} className={className}>
      <ListChoice value={filters[field]} onChange={(chosen) => onChange({ ...filters, [field]: chosen })} options={[ALL, ...options]} />
    </Field>
  )
  return (
    <Disclosure title="Filterlar" isOpenAtFirst={!isMobile}>
      <div className="grid grid-cols-2 gap-3 lg:grid-cols-3">
        <Field label="Qidiruv" className="max-lg:col-span-2">
          <SearchField value={filters.search} onChange={(search) => onChange({ ...filters, search })} placeholder="Izoh bo'yicha..." />
        </Field>
        {isDirector(profile?.role) &&
          choice(
            'Filial',
            'branch',
            branches.map(({ id, nom }) => ({ value: id, label: nom })),
            'max-lg:col-span-2',
          )}
        {choice(
          'Turi',
          'category',
          categories.map((name) => ({ value: name, label: name })),
        )}
        {choice(
          'Xodim',
          'author',
          authors.map(({ id, name, role }) => ({ value: id, label: `${name} (${role})` })),
        )}
        <FilterDay label="Dan" day={filters.from} onChange={(from) => onChange({ ...filters, from })} />
        <FilterDay label="Gacha" day={filters.to} onChange={(to) => onChange({ ...filters, to })} />
      </div>
      {isFiltered(filters) && (
        <div className="mt-3 flex flex-wrap items-center justify-between gap-x-3">
          <p>
            {found ? (
              <>
                {found.count} ta natija · <span className="amount">Jami: {formatUz(found.sum)} so'm</span>
              </>
            ) : (
              '…'
            )}
          </p>
          <Button variant="quiet" size="small" onClick={() => onChange(noFilters)}>
            Tozalash
          </Button>
        </div>
      )}
    </Disclosure>
  )
}

type FilterDayProps = { label: string; day?: DayKey; onChange: (day?: DayKey) => void }

const FilterDay = ({ label, day, onChange }: FilterDayProps) => (
  <div className="self-end">
    <DayPicker
      aria-label={day ? `${label}: ${formatDateDmy(day)}` : label}
      placeholder={label}
      value={day ?? ''}
      onChange={(chosen) => onChange(chosen || undefined)}
    />
  </div>
)
