/*
 * Demonstrates filtering, selection and record lists, including the loading, empty and failed
 * forms of a list. The filter values are held in local state and passed back to the controls, but
 * they do not narrow the records shown further down. Some states drive two controls at once: the
 * period feeds both segmented switches, and the supplier feeds a picker and an open picker list,
 * so a change in one appears in the other. The supplier options are prepared once at module level,
 * and the failed list gets its error from a query that rejects on purpose.
 */
import { useQuery } from '@tanstack/react-query'
import { Banknote, FileSpreadsheet, PackagePlus, Pencil, Plus, Trash2, Undo2 } from 'lucide-react'
import { useState } from 'react'
import { ActionRow } from '#/core/ui/ActionRow'
import { Amount } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { EntryRow } from '#/core/ui/EntryRow'
import { FilterBar } from '#/core/ui/FilterBar'
import { FilterChips } from '#/core/ui/FilterChips'
import { Field } from '#/core/ui/form/Field'
import { Picker } from '#/core/ui/form/Picker'
import { PickerList } from '#/core/ui/form/PickerList'
import { HeroCard } from '#/core/ui/HeroCard'
import { Records } from '#/core/ui/Records'
import { RowFigures, RowLabels } from '#/core/ui/RowFigures'
import { Segmented } from '#/core/ui/Segmented'
import { Section } from './Section'
import { SUPPLIERS, type Supplier } from './suppliers'

/**
 * The counts are typed in and should add up: 12 + 9 + 107 = 128, the count of the first option.
 * The const assertion keeps the values as literals, from which the type of the state below is
 * derived.
 */
const STATES = [
  { value: 'all', label: 'Barchasi', count: 128 },
  { value: 'unpaid', label: "To'lanmagan", count: 12, tone: 'destructive' },
  { value: 'part', label: 'Qisman', count: 9, tone: 'warning' },
  { value: 'paid', label: "To'langan", count: 107, tone: 'success' },
] as const

/**
 * Apart from id, the keys are the visible labels: the card turns each remaining entry into a
 * figure. Their order sets the column order, so it has to match the labels listed in the head of
 * Records.
 */
const PEOPLE = [
  { id: 'Madina Rahimova', Filial: 'Chilonzor', 'Ish vaqti': '08:00–17:00', 'Baza maosh': '4 800 000' },
  { id: 'Muhammadyusuf Abdurahmonov', Filial: 'Mirzo Ulug‘bek', 'Ish vaqti': '08:00–17:00', 'Baza maosh': '12 400 000' },
]
/**
 * Shared by the head and the rows so that their columns line up. Adding a figure to PEOPLE means
 * raising the column count here too.
 */
const PEOPLE_COLUMNS = 'grid-cols-3 *:last:text-right'

const PERIODS = [
  { value: 'month', label: 'Oy' },
  { value: 'year', label: 'Yil' },
  { value: 'all', label: 'Barchasi' },
] as const

/**
 * Built once at load from at most 400 suppliers, so the three pickers share one array whose
 * identity does not change between renders. The id is the value, so suppliers with equal names
 * remain distinct choices.
 */
const NAMES = SUPPLIERS.slice(0, 400).map(({ id, nom, filial, telefon }) => ({ value: id, label: nom, detail: `${filial} · ${telefon}` }))
/**
 * Position 0 is falsy, so the first label gets the value all and the others use their own text as
 * value. For example, choices('Barcha filiallar', 'Chilonzor') gives the values all and Chilonzor.
 * The label meaning no filter must therefore come first.
 */
const choices = (...labels: string[]) => labels.map((label, position) => ({ value: position ? label : 'all', label }))

export function Lists() {
  // Retrying is off because React Query would otherwise repeat the failed call several times by
  // default and delay the error state. The type argument on reject gives the query a row type
  // although it never delivers rows.
  const failing = useQuery({ queryKey: ['failing'], queryFn: () => Promise.reject<Supplier[]>(new Error('Offline')), retry: false })
  const [state, setState] = useState<(typeof STATES)[number]['value']>('all')
  const [period, setPeriod] = useState<(typeof PERIODS)[number]['value']>('month')
  // Holds one id for both the picker and the list under it. Toggling the id already chosen in the
  // list clears it; toggling another replaces it.
  const [supplier, setSupplier] = useState('')
  const [staff, setStaff] = useState<string[]>([])
  const [search, setSearch] = useState('')
  // The status here is separate from the state used by the chips, even though both controls carry
  // the same label.
  const [filters, setFilters] = useState({ branch: 'all', role: 'all', status: 'unpaid' })
  return (
    <>
      <Section title="Saralash va tanlash">
        <ActionRow
          actions={[
            { label: 'Distribyutor', icon: Plus, onClick() {} },
            { label: 'Tovar', icon: PackagePlus, onClick() {} },
            { label: "To'lov", icon: Banknote, onClick() {} },
            { label: 'Qaytarish', icon: Undo2, onClick() {}, busy: true },
            { label: 'Akt-Sverka', icon: FileSpreadsheet, onClick() {}, disabled: true },
          ]}
        />
        <FilterBar
          search={search}
          onSearch={setSearch}
          placeholder="Xodim ismi"
          filters={[
            {
              label: 'Filial',
              value: filters.branch,
              // Copies the other two filters, since setFilters replaces the whole object.
              onChange: (branch) => setFilters({ ...filters, branch }),
              options: choices('Barcha filiallar', 'Chilonzor', 'Sergeli'),
            },
            {
              label: 'Lavozim',
              value: filters.role,
              onChange: (role) => setFilters({ ...filters, role }),
              options: choices('Barcha lavozimlar', 'Xodim', 'Menejer'),
            },
            {
              label: 'Holat',
              value: filters.status,
              // These options are written out because the stored value unpaid differs from its
              // label, which the choices helper cannot express. The initial status relies on that
              // value being present.
              onChange: (status) => setFilters({ ...filters, status }),
              options: [
                { value: 'all', label: 'Barchasi' },
                { value: 'unpaid', label: "To'lanmagan" },
              ],
            },
          ]}
        >
          <FilterChips label="Holat" value={state} onChange={setState} options={STATES} />
        </FilterBar>
        <Card>
          <Segmented label="Davr" value={period} onChange={setPeriod} options={PERIODS} />
        </Card>
        <HeroCard>
          <Segmented label="Davr" value={period} onChange={setPeriod} options={PERIODS} />
        </HeroCard>
        <Card className="grid gap-4">
          <Field label="Distribyutor">
            <Picker value={supplier} onChange={setSupplier} options={NAMES} placeholder="Distribyutorni tanlang" optional />
          </Field>
          <Field label="Qatnashchilar">
            <Picker multiple value={staff} onChange={setStaff} options={NAMES} placeholder="Qatnashchilarni tanlang" />
          </Field>
          <PickerList
            values={[supplier]}
            onToggle={(value) => setSupplier(value === supplier ? '' : value)}
            options={NAMES}
            searchPlaceholder="Distribyutorni qidiring"
            className="max-h-48 rounded-field border"
          />
        </Card>
      </Section>
      <Section title="Odamlar, to'lovlar, transferlar">
        <Records
          title="Odamlar"
          rows={PEOPLE}
          head={<RowLabels labels={['Filial', 'Ish vaqti', 'Baza maosh']} columns={PEOPLE_COLUMNS} />}
          card={({ id, ...figures }) => (
            <EntryRow name={id} detail="+998 90 123 45 67" mark={<Badge>Xodim</Badge>}>
              <RowFigures figures={Object.entries(figures).map(([label, value]) => ({ label, value }))} columns={PEOPLE_COLUMNS} />
            </EntryRow>
          )}
        />
        <Card className="records">
          <ul>
            <li className="record">
              <EntryRow
                name="Dilshod Yusupov"
                amount={<Amount value={7_500_000} />}
                detail="20.12.2026 · 10:40 · Aziza Karimova"
                badge={<Badge tone="success">Oylik</Badge>}
                actions={[
                  { label: 'Tahrirlash', icon: Pencil, onClick() {} },
                  { label: "O'chirish", icon: Trash2, onClick() {}, destructive: true },
                ]}
              />
            </li>
            <li className="record">
              <EntryRow
                name="Chilonzor → Sergeli"
                amount={<Amount value={1_800_000} />}
                detail="20.12.2026 · 09:12"
                badge={<Badge tone="warning">Kutilmoqda</Badge>}
              />
            </li>
          </ul>
        </Card>
      </Section>
      <Section title="Ro'yxat holatlari">
        <Records rows={undefined} />
        <Records rows={[]} empty="Bu davrda xarajat yo'q" />
        <Records rows={[]} empty="Distribyutor topilmadi" onClear={() => undefined} />
        <Records query={failing} />
      </Section>
    </>
  )
}
