import { Ban, Trash2 } from 'lucide-react'
import { formatDateDmy } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { RowActions } from '#/core/ui/RowActions'
import type { RowAction } from '#/core/ui/recordColumns'
import { CONTRACT_STATUS_LABELS, isToFillIn, type ListedContract } from './contracts'

export type ContractStep = 'fill' | 'review' | 'view' | 'cancel' | 'delete'

type ContractCardProps = {
  contract: ListedContract
  isOwn: boolean
  isDirector: boolean
  onOpen: (step: ContractStep) => void
}

export function ContractCard({ contract, isOwn, isDirector, onOpen }: ContractCardProps) {
  const { status, rejection_reason } = contract
  const { label, tone, icon: Icon } = CONTRACT_STATUS_LABELS[status]
  const isRejected = status === 'rejected'
  const signs: (RowAction | false)[] = [
    status !== 'cancelled' && status !== 'archived' && { label: 'Shartnomani bekor qilish', icon: Ban, onClick: () => onOpen('cancel') },
    status !== 'approved' && { label: "O'chirish", icon: Trash2, destructive: true, onClick: () => onOpen('delete') },
  ]
  const steps: [step: ContractStep, label: string, isShown: boolean][] = [
    ['view', "Ko'rish", status === 'approved' && Boolean(contract.pdf_url)],
    ['review', "Ko'rib chiqish", isDirector && status === 'submitted'],
    ['fill', isRejected ? 'Tuzatish' : "To'ldirish", isOwn && isToFillIn(contract)],
  ]
  return (
    <div className="grid grid-cols-1 gap-1.5">
      <div className="flex items-start gap-2">
        <div className="min-w-0 flex-1">
          <h3 className="wrap-anywhere">{contract.employee_name || '—'}</h3>
          <p className="text-ink-2 text-sm wrap-anywhere">{contract.position || "Lavozim ko'rsatilmagan"}</p>
        </div>
        {isDirector && <RowActions of={contract.employee_name} actions={signs.filter((sign) => sign !== false)} className="-my-2 -mr-3" />}
      </div>
      <p className="text-ink-3 text-sm">
        Oylik: {formatUz(contract.fixed_salary)} so'm · {formatDateDmy(contract.created_at)}
      </p>
      {isRejected && rejection_reason && <p className="text-destructive text-sm wrap-anywhere">Sabab: {rejection_reason}</p>}
      <div className="flex flex-wrap items-center gap-2">
        <Badge tone={tone}>
          <Icon aria-hidden className="size-3.5" /> {label}
        </Badge>
        {isOwn && <Badge tone="gold">Siz</Badge>}
        {steps.map(
          ([step, text, isShown]) =>
            isShown && (
              <Button key={step} size="small" variant="quiet" className="ml-auto" onClick={() => onOpen(step)}>
                {text}
              </Button>
            ),
        )}
      </div>
    </div>
  )
}
