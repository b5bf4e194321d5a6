import { useMinuteClock } from '#/attendance/useMinuteClock'
import { timeAgo } from '#/core/timeAgo'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Records } from '#/core/ui/Records'
import type { ManagerActivity } from './managersOverview'

const ACTIONS: Record<string, { label: string; tone: Tone }> = {
  INSERT: { label: 'Yaratdi', tone: 'success' },
  UPDATE: { label: 'Tahrirladi', tone: 'warning' },
  DELETE: { label: "O'chirdi", tone: 'destructive' },
  RESTORE: { label: 'Tikladi', tone: 'primary' },
  SOFT_DELETE: { label: "O'chirdi", tone: 'destructive' },
  LOAN_CREATED: { label: 'Berdi', tone: 'success' },
  SALARY_PAID: { label: "To'ladi", tone: 'success' },
  APPROVE: { label: 'Tasdiqladi', tone: 'success' },
  REQUEST_APPROVED: { label: 'Tasdiqladi', tone: 'success' },
  REJECT: { label: 'Rad etdi', tone: 'destructive' },
  REQUEST_REJECTED: { label: 'Rad etdi', tone: 'destructive' },
}

const TABLES: Record<string, string> = {
  sales: 'Savdo',
  expenses: 'Xarajat',
  branch_asset_logs: 'Filial aktiv',
  transfers: 'Transfer',
  expired_products: "Muddati o'tgan",
  motivation_campaigns: 'Motiv',
  motivation_payouts: "Motiv to'lov",
  requests: "So'rov",
  client_debts: 'Mijoz qarzi',
  doctor_sales: 'Shifokor savdo',
  doctor_bonus_payments: 'Shifokor bonus',
  profiles: 'Profil',
  inventory: 'Tovar kirim',
  employee_loans: 'Xodim qarzi',
  salary_payments: "Oylik to'lovi",
  leave_requests: "Ta'til",
}

export function ManagersActivity({ activities }: { activities: readonly ManagerActivity[] }) {
  const now = useMinuteClock()
  return (
    <Records
      title="So'nggi 7 kun ichidagi 100 ta operatsiya"
      rows={activities}
      empty="Faollik yo'q"
      card={({ action, table_name, manager_name, reason, created_at }) => {
        const { label, tone } = ACTIONS[action] ?? { label: action, tone: 'neutral' }
        return (
          <div className="flex flex-wrap items-center gap-x-2 gap-y-0.5">
            <Badge tone={tone}>{label}</Badge>
            <span className="min-w-0 wrap-anywhere">
              {manager_name} — {TABLES[table_name] ?? table_name}
            </span>
            <span className="ml-auto text-ink-3 text-sm">{timeAgo(new Date(created_at), now)}</span>
            {reason && <span className="basis-full truncate text-ink-3 text-sm">{reason}</span>}
          </div>
        )
      }}
    />
  )
}
