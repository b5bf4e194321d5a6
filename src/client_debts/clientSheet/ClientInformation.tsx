import { Lock } from 'lucide-react'
import type { ReactNode } from 'react'
import { formatDateDmy, formatDateTime } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { formatUzPhone } from '#/core/phone'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { Tooltip } from '#/core/ui/Tooltip'
import { DebtAttachments } from '../attachments/DebtAttachments'
import type { ClientGroup } from '../clientDebts'
import type { ClientSheetProps } from './ClientDebtSheet'

type ClientInformationProps = Pick<ClientSheetProps, 'branchName' | 'responsibleName' | 'resolveName' | 'limitAmount' | 'isDirektor'> & {
  group: ClientGroup
}

export function ClientInformation({ group, branchName, responsibleName, resolveName, limitAmount, isDirektor }: ClientInformationProps) {
  return (
    <div className="grid gap-4">
      <dl>
        <ClientInfoRow label="Telefon">
          {formatUzPhone(group.phone) || '—'}
          {!isDirektor && (
            <Tooltip text="faqat direktor o'zgartiradi">
              <span role="img" aria-label="faqat direktor o'zgartiradi" className="ml-1.5 inline-block align-[-2px] text-ink-3">
                <Lock aria-hidden size={14} />
              </span>
            </Tooltip>
          )}
        </ClientInfoRow>
        <ClientInfoRow label="Manzil">{group.address || '—'}</ClientInfoRow>
        <ClientInfoRow label="Mas'ul xodim">{responsibleName}</ClientInfoRow>
        <ClientInfoRow label="Rasmiylashtirgan">{resolveName(group.created_by_employee_id || group.employee_id)}</ClientInfoRow>
        <ClientInfoRow label="Filial">{branchName}</ClientInfoRow>
        <ClientInfoRow label="Yaqin muddat">{formatDateDmy(group.nearestDue) || '—'}</ClientInfoRow>
        <ClientInfoRow label="Oxirgi to'lov">{formatDateTime(group.lastPaymentAt) || '—'}</ClientInfoRow>
        <ClientInfoRow label="Sabab">{group.notes || '—'}</ClientInfoRow>
      </dl>
      <LimitBox limit={limitAmount} remaining={group.remaining} />
      <DebtAttachments debts={group.debts} />
    </div>
  )
}

function ClientInfoRow({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="flex justify-between gap-4 border-t py-2.5 first:border-t-0">
      <dt className="shrink-0 text-ink-3">{label}</dt>
      <dd className="min-w-0 text-right font-medium wrap-anywhere">{children}</dd>
    </div>
  )
}

function LimitBox({ limit, remaining }: { limit: number | undefined; remaining: number }) {
  const percent = limit ? Math.min(100, Math.round((remaining / limit) * 100)) : 0
  return (
    <div className="rounded-field border p-3.5">
      <p className="mb-2 flex flex-wrap justify-between gap-x-3">
        <span className="text-ink-2">Mijoz limiti</span>
        <span className="amount font-semibold">{limit ? `${formatUz(limit)} so'm` : '—'}</span>
      </p>
      {limit !== undefined && (
        <ProgressBar percent={percent} color={percent >= 100 ? 'destructive' : percent >= 80 ? 'warning' : 'success'} />
      )}
    </div>
  )
}
