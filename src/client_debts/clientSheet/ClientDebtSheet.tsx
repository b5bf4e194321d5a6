import { useQuery } from '@tanstack/react-query'
import { ArrowDown, ArrowUp, Ban, BellRing, LockOpen, Pencil, Phone, Share2, Trash2 } from 'lucide-react'
import { useState } from 'react'
import type { DayKey } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { formatUzPhone } from '#/core/phone'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogTitle } from '#/core/ui/Dialog'
import { FailedState } from '#/core/ui/FailedState'
import { Figure } from '#/core/ui/Figure'
import { RowActions } from '#/core/ui/RowActions'
import { Sheet } from '#/core/ui/Sheet'
import { TabPanel, Tabs } from '#/core/ui/Tabs'
import { Waiting } from '#/core/ui/Waiting'
import { useIsMobile } from '#/core/viewport'
import { SmsDetailDialog } from '#/messaging/SmsDetailDialog'
import { ClientDebtStatusBadge } from '../ClientDebtStatusBadge'
import { type ClientDebt, type ClientGroup, paymentsWithout } from '../clientDebts'
import { ClientTile } from '../clientDebtsPage/ClientTile'
import { DueBadge } from '../clientDebtsPage/DueBadge'
import { DebtShareDialog } from '../sharing/DebtShareDialog'
import { type DebtShareTarget, makeShareTarget, type ShareTab } from '../sharing/shareTexts'
import { ClientInformation } from './ClientInformation'
import { ClientTimeline } from './ClientTimeline'
import { type DebtEntryTarget, DeleteDebtEntryDialog } from './DeleteDebtEntryDialog'
import { buildTimeline, type DebtSms, historyQuery, isDelivered } from './timeline'

export type ClientSheetProps = {
  group: ClientGroup | undefined
  open: boolean
  onOpenChange: (open: boolean) => void
  branchName: string
  /** Whom the client may call. */
  contactPhone: string | null
  responsibleName: string
  resolveName: (userId: string | null) => string
  /** Unknown while the limits could not be read. */
  limitAmount: number | undefined
  isBlocked: boolean | undefined
  isDirektor: boolean
  today: DayKey
  onPay: () => void
  onAddDebt: () => void
  onEditInfo: () => void
  onDelete: () => void
  onToggleBlock: (block: boolean) => void
  isTogglingBlock: boolean
  /** A debt or a repayment was deleted. */
  onChanged: () => void
}

/** All about one client of a branch, and what can be done. */
export function ClientDebtSheet(props: ClientSheetProps) {
  const { group, open, onOpenChange } = props
  const isMobile = useIsMobile()
  if (!group) return null
  const title = (
    <span className="flex items-center gap-3 text-left">
      <ClientTile client={group} className="text-base" />
      <span className="min-w-0 text-lg/6 wrap-anywhere">{group.client_name}</span>
    </span>
  )
  const content = <ClientSheetContent key={group.gid} {...props} group={group} />
  if (!isMobile) {
    return (
      <Sheet open={open} onOpenChange={onOpenChange} title={title} className="w-120">
        {content}
      </Sheet>
    )
  }
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="h-[88dvh]">
        <DialogTitle className="pl-5">{title}</DialogTitle>
        {content}
      </DialogContent>
    </Dialog>
  )
}

type SheetTab = 'history' | 'information'
const TABS = [
  { value: 'history', label: 'Tarix' },
  { value: 'information', label: "Ma'lumot" },
] as const

function ClientSheetContent(props: ClientSheetProps & { group: ClientGroup }) {
  const { group, onOpenChange, branchName, contactPhone, resolveName, isDirektor, isBlocked, onChanged } = props
  const [tab, setTab] = useState<SheetTab>('history')
  const [shared, setShared] = useState<DebtShareTarget>()
  const [deleted, setDeleted] = useState<DebtEntryTarget>()
  const [sms, setSms] = useState<DebtSms>()
  // Messages have no feed of their own; they follow debts and repayments.
  useRealtimeTable('client_debts', [['clientDebtLedger']])
  useRealtimeTable('client_debt_events', [])
  const history = useQuery(historyQuery(group))

  const smsTimesOf = (debtId: string) =>
    (history.data?.messages ?? [])
      .filter((message) => message.related_id === debtId && isDelivered(message))
      .map((message) => message.sent_at ?? message.created_at)
  const openShareForDebt = (shareTab: ShareTab, debt?: ClientDebt) =>
    setShared(makeShareTarget(group, { debt, tab: shareTab, branchName, contactPhone, nameOf: resolveName, smsTimesOf }))

  return (
    <div className="grid gap-4">
      <SheetHead {...props} />
      <div className="grid grid-cols-2 gap-2">
        <Button disabled={group.remaining <= 0} onClick={props.onPay}>
          <ArrowDown aria-hidden /> Kirim
        </Button>
        <Button variant="outline" disabled={isBlocked} onClick={props.onAddDebt} className="text-destructive">
          <ArrowUp aria-hidden /> Chiqim
        </Button>
        <Button variant="quiet" size="small" className="px-2" disabled={group.remaining <= 0} onClick={() => openShareForDebt('client')}>
          <BellRing aria-hidden /> Eslatma yuborish
        </Button>
        <Button variant="quiet" size="small" className="px-2" onClick={() => openShareForDebt('internal')}>
          <Share2 aria-hidden /> Ulashish
        </Button>
      </div>
      <Tabs label="Mijoz" value={tab} onChange={setTab} tabs={TABS}>
        <TabPanel value="history">
          {history.isPending && <Waiting />}
          {history.isError && !history.data && (
            <FailedState
              title="To'lovlar va xabarlar yuklanmadi"
              onRetry={() => void history.refetch()}
              busy={history.isFetching}
              className="py-4"
            />
          )}
          <ClientTimeline
            entries={buildTimeline(group.debts, history.data, resolveName)}
            onOpenSms={(entry) => setSms(entry.sms)}
            onShare={(entry) => openShareForDebt('internal', entry.debt)}
            onDelete={
              isDirektor
                ? ({ kind, rawId, amount = 0, date, debt }) =>
                    setDeleted({
                      kind: kind === 'in' ? 'in' : 'out',
                      rawId,
                      amount,
                      date,
                      clientName: group.client_name,
                      debt,
                      payments: paymentsWithout(rawId, group.debts),
                    })
                : undefined
            }
          />
        </TabPanel>
        <TabPanel value="information">
          <ClientInformation {...props} />
        </TabPanel>
      </Tabs>
      <DebtShareDialog target={shared} onOpenChange={() => setShared(undefined)} />
      <SmsDetailDialog row={sms} open onOpenChange={() => setSms(undefined)} />
      <DeleteDebtEntryDialog
        target={deleted}
        onOpenChange={() => setDeleted(undefined)}
        onDeleted={(wasDebt) => {
          onChanged()
          if (wasDebt) onOpenChange(false)
        }}
      />
    </div>
  )
}

function SheetHead(props: ClientSheetProps & { group: ClientGroup }) {
  const { group, branchName, today, isDirektor, isBlocked } = props
  const totals = [
    { label: 'Jami', value: group.total },
    { label: "To'langan", value: group.paid },
    { label: 'Qoldiq', value: group.remaining, color: group.remaining > 0 ? 'text-destructive' : 'text-success' },
  ]
  return (
    <>
      <p className="-mt-2 text-ink-2 text-sm">
        {group.phone ? (
          <a href={`tel:${group.phone}`} className="amount relative font-medium text-primary after:absolute after:-inset-2.5">
            <Phone aria-hidden size={15} className="mr-1.5 inline -translate-y-px" />
            {formatUzPhone(group.phone) || group.phone}
          </a>
        ) : (
          "telefon yo'q"
        )}{' '}
        · {branchName}
      </p>
      <div className="flex items-center gap-2">
        <div className="flex min-w-0 flex-1 flex-wrap gap-2">
          <ClientDebtStatusBadge status={group.remaining > 0 ? group.status : 'paid'} />
          <DueBadge client={group} today={today} />
          {isBlocked && <Badge tone="destructive">To'xtatilgan</Badge>}
        </div>
        {isDirektor && (
          <RowActions
            className="-my-2 -mr-2 flex-nowrap"
            actions={[
              { label: 'Tahrirlash', icon: Pencil, onClick: props.onEditInfo },
              {
                label: isBlocked ? 'Qayta ochish' : "To'xtatish",
                icon: isBlocked ? LockOpen : Ban,
                disabled: isBlocked === undefined,
                busy: props.isTogglingBlock,
                onClick: () => props.onToggleBlock(!isBlocked),
              },
              { label: "O'chirish", icon: Trash2, destructive: true, onClick: props.onDelete },
            ]}
          />
        )}
      </div>
      <dl className="grid grid-cols-3 gap-2 rounded-field bg-sunken px-3.5 py-2.5">
        {totals.map(({ label, value, color }) => (
          <div key={label} className="min-w-0">
            <dt className="text-ink-3 text-xs">{label}</dt>
            <dd className={color}>
              <Figure value={formatUz(value)} size="row" />
            </dd>
          </div>
        ))}
      </dl>
    </>
  )
}
