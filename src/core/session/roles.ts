export type Role = 'direktor' | 'menejer' | 'xodim'

export const ROLE_LABELS: Record<Role, string> = { direktor: 'Direktor', menejer: 'Menejer', xodim: 'Xodim' }
const ROLE_HOMES: Record<Role, string> = { direktor: '/admin', menejer: '/manager', xodim: '/dashboard' }

type MaybeRole = string | null | undefined

export const isRole = (role: MaybeRole): role is Role => Object.hasOwn(ROLE_LABELS, role ?? '')

/** The least right where the role is not known. */
export const toRole = (role: MaybeRole): Role => (isRole(role) ? role : 'xodim')

export const roleLabel = (role: MaybeRole): string => ROLE_LABELS[toRole(role)]
export const getRoleHome = (role: MaybeRole): string => ROLE_HOMES[toRole(role)]

export const isDirector = (role: MaybeRole): boolean => role === 'direktor'
export const isManagerOrDirector = (role: MaybeRole): boolean => role === 'direktor' || role === 'menejer'
