import { type DayKey, formatYmd, parseYmd } from '#/core/days'
import { type BranchLite, useProfilesLite, useStaffChoices } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Disclosure } from '#/core/ui/Disclosure'
import { Field } from '#/core/ui/form/Field'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { NativeDateField } from '#/core/ui/form/NativeDateField'
import { useIsMobile } from '#/core/viewport'
import type { SrogCampaign } from './srogCampaign'
import { noSrogFilters, type SrogFilters } from './srogFigures'

type SrogFilterPanelProps = {
  filters: SrogFilters
  onChange: (filters: SrogFilters) => void
  role: string | undefined
  branches: readonly BranchLite[]
  campaigns: readonly SrogCampaign[]
}

type Option = { value: string; label: string }

/** What narrows the figures, the cards, the ranking and the history. */
export function SrogFilterPanel({ filters, onChange, role, branches, campaigns }: SrogFilterPanelProps) {
  const isMobile = useIsMobile()
  const people = useStaffChoices(useProfilesLite().data ?? [])
  const staffOf = (wanted: string): Option[] => people.filter(({ role: own }) => own === wanted)
  const inUse = Object.entries(noSrogFilters).filter(([field, none]) => filters[field as keyof SrogFilters] !== none).length

  const choice = (label: string, field: keyof SrogFilters, everything: string, options: readonly Option[]) => (
    <Field label={label}>
      <ListChoice
        value={filters[field]}
        onChange={(chosen) => onChange({ ...filters, [field]: chosen })}
        options={[{ value: 'all', label: everything }, ...options]}
      />
    </Field>
  )
  return (
    <Disclosure title="Filtrlar" end={inUse > 0 && <Badge tone="primary">{inUse}</Badge>} isOpenAtFirst={!isMobile}>
      <div className="grid gap-3 sm:grid-cols-2 lg:grid-cols-3">
        {isDirector(role) && (
          <>
            {choice(
              'Filial',
              'branch',
              'Barcha filiallar',
              branches.map(({ id, nom }) => ({ value: id, label: nom })),
            )}
            {choice('Menejer', 'manager', 'Barcha menejerlar', staffOf('menejer'))}
          </>
        )}
        {choice('Xodim', 'employee', 'Barcha xodimlar', staffOf('xodim'))}
        {choice(
          'Kampaniya',
          'campaign',
          'Barcha kampaniyalar',
          campaigns.map(({ id, title }) => ({ value: id, label: title })),
        )}
        <div className="grid grid-cols-[repeat(auto-fit,minmax(9rem,1fr))] gap-3 sm:col-span-full lg:col-span-2">
          <DayField label="Dan" day={filters.from} onChange={(from) => onChange({ ...filters, from })} />
          <DayField label="Gacha" day={filters.to} onChange={(to) => onChange({ ...filters, to })} />
        </div>
      </div>
      <Button variant="quiet" size="small" disabled={inUse === 0} className="mt-3" onClick={() => onChange(noSrogFilters)}>
        Tozalash
      </Button>
    </Disclosure>
  )
}

function DayField({ label, day, onChange }: { label: string; day: DayKey; onChange: (day: DayKey) => void }) {
  return (
    <Field label={label}>
      <NativeDateField
        value={day ? parseYmd(day) : undefined}
        onChange={(chosen) => onChange(formatYmd(chosen))}
        onClear={() => onChange('')}
      />
    </Field>
  )
}
