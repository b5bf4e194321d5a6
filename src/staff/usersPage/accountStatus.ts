import { type LucideIcon, ShieldAlert, ShieldCheck, ShieldX } from 'lucide-react'
import type { Tone } from '#/core/ui/Badge'

export type AccountStatus = 'approved' | 'blocked' | 'disabled'

export const ACCOUNT_STATUSES: Record<AccountStatus, { label: string; tone: Tone; icon: LucideIcon }> = {
  approved: { label: 'Active', tone: 'success', icon: ShieldCheck },
  blocked: { label: 'Vaqtinchalik bloklangan', tone: 'warning', icon: ShieldAlert },
  disabled: { label: "O'chirilgan", tone: 'destructive', icon: ShieldX },
}

export const toAccountStatus = (status: string | null): AccountStatus =>
  status === 'blocked' || status === 'disabled' ? status : 'approved'
