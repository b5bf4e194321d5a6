import type { UseQueryResult } from '@tanstack/react-query'
import { Archive, Pencil } from 'lucide-react'
import type { ReactNode } from 'react'
import { useNavigate } from 'react-router'
import { formatUz } from '#/core/numberFormat'
import { formatUzPhone } from '#/core/phone'
import { ROLE_LABELS, type Role } from '#/core/session/roles'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { EntryRow } from '#/core/ui/EntryRow'
import { Records } from '#/core/ui/Records'
import { RowFigures, RowLabels } from '#/core/ui/RowFigures'
import type { Column, RowAction } from '#/core/ui/recordColumns'
import { useShowsCards } from '#/core/viewport'
import type { StaffMember } from '../staffDirectory'
import { ACCOUNT_STATUSES, toAccountStatus } from './accountStatus'

type UserListProps = {
  query: UseQueryResult<StaffMember[]>
  found: readonly StaffMember[]
  onClear?: () => void
  onEdit: (member: StaffMember) => void
  onArchive: (member: StaffMember) => void
  onPicture: (member: StaffMember) => void
}

const ROLE_TONES: Record<Role, Tone> = { direktor: 'primary', menejer: 'warning', xodim: 'neutral' }
const RoleBadge = ({ role }: StaffMember) => <Badge tone={ROLE_TONES[role]}>{ROLE_LABELS[role]}</Badge>

/** Why somebody of the list cannot work now. */
function StateMark({ employee_status, status }: StaffMember) {
  const account = toAccountStatus(status)
  const { label, tone } = ACCOUNT_STATUSES[account]
  return (
    <>
      {employee_status === 'frozen' && <Badge tone="primary">🧊 Muzlatilgan</Badge>}
      {employee_status === 'archived' && <Badge>📦 Arxiv</Badge>}
      {account !== 'approved' && <Badge tone={tone}>{label}</Badge>}
    </>
  )
}

const hoursOf = ({ work_start_time: start, work_end_time: end }: StaffMember, between: string) =>
  start.slice(0, 5) + between + end.slice(0, 5)
const debtOf = ({ initial_debt: debt }: StaffMember) => (debt > 0 ? formatUz(debt) : '—')

const Phone = ({ telefon }: StaffMember) =>
  telefon ? (
    <a href={`tel:${telefon}`} className="relative z-10 text-primary after:absolute after:-bottom-2 after:inset-x-0 after:top-0">
      {formatUzPhone(telefon) || telefon}
    </a>
  ) : (
    '—'
  )

export function UserList({ query, found, onClear, onEdit, onArchive, onPicture }: UserListProps) {
  const navigate = useNavigate()
  const showsCards = useShowsCards()
  const openProfile = ({ id }: StaffMember) => void navigate(`/employee/${id}`)

  const picture = (member: StaffMember) => (
    <EmployeeAvatar name={member.ism} avatarUrl={member.avatar_url} editable onEditClick={() => onPicture(member)} className="z-10" />
  )

  const columns: Column<StaffMember>[] = [
    { label: 'Ism', value: (member) => member.ism },
    {
      label: 'Rol',
      value: (member) => (
        <span className="grid justify-items-start gap-1">
          <RoleBadge {...member} />
          <StateMark {...member} />
        </span>
      ),
    },
    { label: 'Filial', value: (member) => member.branches?.nom ?? '—' },
    { label: 'Ish vaqti', value: (member) => hoursOf(member, ' — ') },
    { label: 'Baza maosh', value: (member) => member.baza_maosh, amount: true },
    { label: 'Oldingi qarz', value: debtOf, amount: true },
    { label: 'Telefon', value: (member) => <Phone {...member} /> },
    {
      label: 'Profil',
      value: (member) => (
        <Button variant="outline" size="small" aria-label={`📊 Ko'rish: ${member.ism}`} onClick={() => openProfile(member)}>
          📊 Ko'rish
        </Button>
      ),
    },
  ]

  const actionsOf = (member: StaffMember): RowAction[] => [
    ...(showsCards ? [{ label: '📊 Profil', onClick: () => openProfile(member) }] : []),
    { label: 'Tahrirlash', icon: Pencil, onClick: () => onEdit(member) },
    { label: 'Arxivga olish', icon: Archive, onClick: () => onArchive(member) },
  ]

  return (
    <Records
      title="Foydalanuvchilar"
      query={query}
      rows={found}
      head={<RowLabels labels={['Ish vaqti', 'Baza maosh', 'Oldingi qarz']} columns={FIGURES} />}
      columns={columns}
      card={(member) => (
        <UserCard member={member} picture={picture(member)} actions={actionsOf(member)} onOpen={() => openProfile(member)} />
      )}
      start={(member) => !showsCards && picture(member)}
      actions={showsCards ? undefined : actionsOf}
      onOpen={openProfile}
      empty="Foydalanuvchi topilmadi"
      onClear={onClear}
    />
  )
}

const FIGURES = 'grid-cols-[1.2fr_1fr_1fr] *:nth-last-of-type-[-n+2]:text-right'

type UserCardProps = { member: StaffMember; picture: ReactNode; actions: readonly RowAction[]; onOpen?: () => void }

function UserCard({ member, picture, actions, onOpen }: UserCardProps) {
  const figures = [
    { label: 'Ish vaqti', value: hoursOf(member, '–') },
    { label: 'Baza maosh', value: formatUz(member.baza_maosh) },
    { label: 'Oldingi qarz', value: debtOf(member), ink: member.initial_debt > 0 ? 'text-destructive' : undefined },
  ]
  return (
    <EntryRow
      start={picture}
      name={member.ism}
      detail={
        <>
          <Phone {...member} />
          {member.username && ` · @${member.username}`}
          {/* A name such as "Mirzo-Ulug'bek" stays in one piece. */}
          <span className="block">Filial: {member.branches?.nom.replaceAll('-', '\u2011') ?? '—'}</span>
        </>
      }
      mark={<RoleBadge {...member} />}
      badge={<StateMark {...member} />}
      actions={actions}
      onOpen={onOpen}
    >
      <RowFigures figures={figures} columns={FIGURES} />
    </EntryRow>
  )
}
