import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { archiveEntity } from '#/core/archive'
import { toFriendlyError } from '#/core/backend/errors'
import { ModuleGuideButton } from '#/core/moduleGuide/ModuleGuideButton'
import { formatUzPhone } from '#/core/phone'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { AvatarUploadDialog } from '#/core/session/AvatarUploadDialog'
import { Button } from '#/core/ui/Button'
import { FilterBar } from '#/core/ui/FilterBar'
import { FilterChips } from '#/core/ui/FilterChips'
import { OldFigures } from '#/core/ui/OldFigures'
import { PageHeader } from '#/core/ui/PageHeader'
import { notify, showError } from '#/core/ui/toast'
import { OpenWages } from '#/payroll/OpenWages'
import { OptionalReasonDialog } from './OptionalReasonDialog'
import { refreshStaffLists, type StaffMember, usersPageQuery } from './staffDirectory'
import { CreateUserDialog } from './usersPage/CreateUserDialog'
import { findUsers, ROLE_FILTERS, type RoleFilter } from './usersPage/findUsers'
import { PendingUsersCard } from './usersPage/PendingUsersCard'
import { UserEditDialog } from './usersPage/UserEditDialog'
import { UserList } from './usersPage/UserList'

/** The director's people: he hires them, gives them logins and rights, and archives them. */
export function UsersPage() {
  const client = useQueryClient()
  const query = useQuery(usersPageQuery)
  const [search, setSearch] = useState('')
  const [role, setRole] = useState<RoleFilter>('all')
  const [isCreating, setIsCreating] = useState(false)
  const [editedId, setEditedId] = useState<string>()
  const [pictured, setPictured] = useState<StaffMember>()
  const [archived, setArchived] = useState<StaffMember>()
  const members = query.data ?? []
  const refresh = () => void refreshStaffLists(client)

  function showAll() {
    setSearch('')
    setRole('all')
  }

  function showPicture(avatar_url: string, avatar_type: string) {
    const change = (member: StaffMember) => (member.id === pictured?.id ? { ...member, avatar_url, avatar_type } : member)
    client.setQueryData(usersPageQuery.queryKey, (list) => list?.map(change))
    refresh()
    void client.invalidateQueries({ queryKey: ['storedMember'] })
  }

  return (
    <div className="wide-page grid gap-3">
      <PageHeader
        title="Foydalanuvchilar"
        beside={<ModuleGuideButton moduleKey="users" />}
        detail="Barcha foydalanuvchilar ro'yxati"
        action={
          <Button size="small" onClick={() => setIsCreating(true)}>
            <Plus aria-hidden />
            <span className="max-[430px]:sr-only">Qo'shish</span>
          </Button>
        }
      />
      <FilterBar search={search} onSearch={setSearch} placeholder="Ism, login, telefon yoki filial">
        <FilterChips
          label="Rol"
          value={role}
          onChange={setRole}
          options={ROLE_FILTERS.map((option) => ({ ...option, count: query.data && findUsers(members, option.value, '').length }))}
        />
      </FilterBar>
      <PendingUsersCard onApproved={refresh} />
      {query.data && <OldFigures heads={['profilesLite']} />}
      <UserList
        query={query}
        found={findUsers(members, role, search)}
        onClear={search || role !== 'all' ? showAll : undefined}
        onEdit={({ id }) => setEditedId(id)}
        onArchive={setArchived}
        onPicture={setPictured}
      />

      <CreateUserDialog
        open={isCreating}
        onOpenChange={setIsCreating}
        onCreated={() => {
          setIsCreating(false)
          refresh()
        }}
      />
      <UserEditDialog profileId={editedId} onClose={() => setEditedId(undefined)} onPicture={setPictured} />
      <ArchiveUserDialog member={archived} onClose={() => setArchived(undefined)} />
      <AvatarUploadDialog
        open={pictured !== undefined}
        onOpenChange={() => setPictured(undefined)}
        employeeId={pictured?.id ?? ''}
        userId={pictured?.user_id ?? ''}
        employeeName={pictured?.ism ?? '?'}
        currentAvatarUrl={pictured?.avatar_url}
        onAvatarChanged={showPicture}
      />
    </div>
  )
}

async function archiveUser({ member, reason }: { member: StaffMember; reason: string }) {
  try {
    await archiveEntity(member.role === 'menejer' ? 'manager' : 'employee', member.id, reason)
    return { ok: true as const }
  } catch (error) {
    return { ok: false as const, error: toFriendlyError(error, 'Arxivlashda xatolik') }
  }
}

function ArchiveUserDialog({ member, onClose }: { member: StaffMember | undefined; onClose: () => void }) {
  const client = useQueryClient()
  const { save, isSaving } = useSaveOnce(archiveUser)

  async function archive(reason: string) {
    const result = member && (await save({ member, reason }))
    if (!result) return
    if (!result.ok) return showError(result.error)
    notify.success('Arxivlandi', { description: `"${member.ism}" arxivga o'tkazildi` })
    void refreshStaffLists(client)
    onClose()
  }

  return (
    <OptionalReasonDialog
      open={member !== undefined}
      onOpenChange={onClose}
      title="📦 Arxivga olish"
      placeholder="Nima uchun arxivga olinmoqda?"
      confirmLabel="Arxivga olish"
      busy={isSaving}
      notice={member?.user_id && <OpenWages userId={member.user_id} branchId={member.branch_id} />}
      onConfirm={(reason) => void archive(reason)}
    >
      <b>{member?.ism}</b> asosiy ro'yxatdan olib tashlanadi va Arxiv bo'limida saqlanadi. Ma'lumot o'chirilmaydi — istalgan vaqtda tiklash
      mumkin.
      <span className="block">
        {member?.branches?.nom} <span className="whitespace-nowrap">{formatUzPhone(member?.telefon)}</span>
      </span>
    </OptionalReasonDialog>
  )
}
