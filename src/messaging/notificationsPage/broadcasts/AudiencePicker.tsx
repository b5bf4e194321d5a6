import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { hapticTap } from '#/core/haptics'
import { joinReads } from '#/core/query/joinReads'
import { branchesQuery, profilesLiteQuery } from '#/core/query/referenceData'
import { isRole, ROLE_LABELS } from '#/core/session/roles'
import { searchFor } from '#/core/textSearch'
import { Card } from '#/core/ui/Card'
import { Chip } from '#/core/ui/Chip'
import { Checkbox } from '#/core/ui/form/Checkbox'
import { Loaded } from '#/core/ui/Loaded'
import { SearchField } from '#/core/ui/SearchField'
import type { BroadcastAudience } from './broadcasts'

const AUDIENCES: readonly { type: BroadcastAudience; label: string }[] = [
  { type: 'all', label: 'Hammaga' },
  { type: 'branches', label: "Filial bo'yicha" },
  { type: 'users', label: 'Tanlangan xodimlar' },
]

/** Chosen branches and chosen people are kept apart, so that a look at the other choice loses neither. */
export type AudienceChoice = { type: BroadcastAudience; branches: readonly string[]; users: readonly string[] }

type AudiencePickerProps = { choice: AudienceChoice; onChange: (choice: AudienceChoice) => void }

const toggle = (ids: readonly string[], id: string) => (ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id])

export function AudiencePicker({ choice, onChange }: AudiencePickerProps) {
  const branches = useQuery({ ...branchesQuery, staleTime: 0 })
  const profiles = useQuery({ ...profilesLiteQuery, staleTime: 0 })
  return (
    <Card className="grid grid-cols-1 gap-3">
      <h2>Kimga</h2>
      <fieldset aria-label="Kimga" className="-my-1 flex flex-wrap gap-x-2">
        {AUDIENCES.map(({ type, label }) => (
          <Chip
            key={type}
            chosen={choice.type === type}
            onClick={() => {
              hapticTap()
              onChange({ ...choice, type })
            }}
          >
            {label}
          </Chip>
        ))}
      </fieldset>
      {choice.type === 'branches' && (
        <Loaded query={branches}>
          {(all) => (
            <fieldset aria-label="Filiallar" className="-mb-1 flex flex-wrap gap-x-2 border-t pt-2">
              {all
                .filter(({ is_active, archived_at }) => is_active && !archived_at)
                .map(({ id, nom }) => (
                  <Chip
                    key={id}
                    chosen={choice.branches.includes(id)}
                    onClick={() => onChange({ ...choice, branches: toggle(choice.branches, id) })}
                  >
                    {nom}
                  </Chip>
                ))}
            </fieldset>
          )}
        </Loaded>
      )}
      {choice.type === 'users' && (
        <Loaded query={joinReads({ branches, profiles })}>
          {(read) => {
            const branchNames = new Map(read.branches.map(({ id, nom }) => [id, nom]))
            const people = read.profiles.flatMap(({ user_id, ism, role, branch_id, status, employee_status }) =>
              // Who still waits to be admitted gets nothing.
              user_id && status === 'approved' && employee_status === 'active'
                ? { id: user_id, name: ism, branch: branchNames.get(branch_id ?? '') ?? '—', role: isRole(role) ? ROLE_LABELS[role] : role }
                : [],
            )
            return (
              <People people={people} chosen={choice.users} onToggle={(id) => onChange({ ...choice, users: toggle(choice.users, id) })} />
            )
          }}
        </Loaded>
      )}
    </Card>
  )
}

type PeopleProps = {
  people: readonly { id: string; name: string; branch: string; role: string }[]
  chosen: readonly string[]
  onToggle: (id: string) => void
}

function People({ people, chosen, onToggle }: PeopleProps) {
  const [search, setSearch] = useState('')
  const isFound = searchFor(search)
  const found = people.filter(({ name, branch }) => isFound(name, branch))
  return (
    <div className="grid grid-cols-1 gap-2">
      <SearchField value={search} onChange={setSearch} placeholder="Xodim qidirish…" />
      <div className="max-h-72 overflow-y-auto overscroll-contain rounded-field border px-3">
        {found.map(({ id, name, branch, role }) => (
          <Checkbox
            key={id}
            checked={chosen.includes(id)}
            onChange={() => onToggle(id)}
            label={name}
            detail={`${branch} · ${role}`}
            className="border-t first:border-t-0"
          />
        ))}
        {found.length === 0 && <p className="py-6 text-center text-ink-3">Topilmadi</p>}
      </div>
      {chosen.length > 0 && <p className="text-ink-2 text-sm">{chosen.length} ta tanlandi</p>}
    </div>
  )
}
