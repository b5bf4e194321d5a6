export type Role = 'direktor' | 'menejer' | 'xodim'

const ROLES: Record<Role, { label: string; home: string }> = {
  direktor: { label: 'Direktor', home: '/admin' },
  menejer: { label: 'Menejer', home: '/manager' },
  xodim: { label: 'Xodim', home: '/dashboard' },
}

type MaybeRole = string | null | undefined

export const isRole = (role: MaybeRole): role is Role => Object.hasOwn(ROLES, role ?? '')

/** The least right where the role is not known. */
export const toRole = (role: MaybeRole): Role => (isRole(role) ? role : 'xodim')

export const roleLabel = (role: MaybeRole): string => ROLES[toRole(role)].label
export const getRoleHome = (role: MaybeRole): string => ROLES[toRole(role)].home

export const isDirector = (role: MaybeRole): boolean => role === 'direktor'
export const isManagerOrDirector = (role: MaybeRole): boolean => role === 'direktor' || role === 'menejer'
