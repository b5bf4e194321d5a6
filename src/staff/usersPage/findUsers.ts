import type { Role } from '#/core/session/roles'
import { searchFor } from '#/core/textSearch'
import type { StaffMember } from '../staffDirectory'

export type RoleFilter = Role | 'all'

export const ROLE_FILTERS: readonly { value: RoleFilter; label: string }[] = [
  { value: 'all', label: 'Barchasi' },
  { value: 'menejer', label: 'Menejerlar' },
  { value: 'xodim', label: 'Xodimlar' },
  { value: 'direktor', label: 'Direktorlar' },
]

type Searched = Pick<StaffMember, 'ism' | 'username' | 'telefon' | 'role'> & { branches: { nom: string } | null }

export function findUsers<Member extends Searched>(members: readonly Member[], role: RoleFilter, search: string): Member[] {
  const isFound = searchFor(search)
  return members.filter(
    (member) => (role === 'all' || member.role === role) && isFound(member.ism, member.username, member.telefon, member.branches?.nom),
  )
}
