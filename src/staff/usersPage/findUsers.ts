import type { Role } from '#/core/session/roles'
import type { StaffMember } from '../staffDirectory'

export type RoleFilter = Role | 'all'

export const ROLE_FILTERS: readonly { value: RoleFilter; label: string }[] = [
  { value: 'all', label: 'Barchasi' },
  { value: 'menejer', label: 'Menejerlar' },
  { value: 'xodim', label: 'Xodimlar' },
  { value: 'direktor', label: 'Direktorlar' },
]

type Searched = Pick<StaffMember, 'ism' | 'username' | 'telefon' | 'role'> & { branches: { nom: string } | null }

const digitsOf = (text: string | null) => (text ?? '').replace(/\D/g, '')

export function findUsers<Member extends Searched>(members: readonly Member[], role: RoleFilter, search: string): Member[] {
  const text = search.trim().toLowerCase()
  const digits = digitsOf(text)
  const matches = ({ ism, username, telefon, branches }: Member) =>
    [ism, username, branches?.nom].some((field) => field?.toLowerCase().includes(text)) ||
    (digits !== '' && digitsOf(telefon).includes(digits))
  return members.filter((member) => (role === 'all' || member.role === role) && matches(member))
}
