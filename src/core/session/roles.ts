export type Role = 'direktor' | 'menejer' | 'xodim'

const ROLE_HOMES: Record<string, string> = { direktor: '/admin', menejer: '/manager' }

export const ROLE_LABELS: Record<Role, string> = { direktor: 'Direktor', menejer: 'Menejer', xodim: 'Xodim' }

export const getRoleHome = (role: string | null | undefined): string => ROLE_HOMES[role ?? ''] ?? '/dashboard'

export const isDirector = (role: string | null | undefined): boolean => role === 'direktor'

export const isManagerOrDirector = (role: string | null | undefined): boolean => role === 'direktor' || role === 'menejer'
