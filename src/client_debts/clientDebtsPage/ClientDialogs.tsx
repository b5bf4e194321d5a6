import { useQuery } from '@tanstack/react-query'
import type { DayKey } from '#/core/days'
import { formatUzPhone } from '#/core/phone'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { type ClientDebt, clientCreditLimit, usedEmployeeCredit } from '../clientDebts'
import { ClientDebtSheet } from '../clientSheet/ClientDebtSheet'
import type { NewDebtPrefill } from '../newDebt/debtEntry'
import { NewDebtDialog } from '../newDebt/NewDebtDialog'
import { ClientPaymentDialog } from '../payment/ClientPaymentDialog'
import { limitsQuery } from './creditBookQueries'
import { DeleteClientDialog } from './DeleteClientDialog'
import { EditClientDialog } from './EditClientDialog'
import type { useSelectedClient } from './useSelectedClient'
import type { StaffOfDebts } from './useStaffOfDebts'
import { useToggleClientBlock } from './useToggleClientBlock'

type ClientDialogsProps = {
  selected: ReturnType<typeof useSelectedClient>
  /** All on which something is owed, whatever the filters show. */
  owed: readonly ClientDebt[]
  people: StaffOfDebts
  today: DayKey
  /** Without their ids, any debts may have changed. */
  onChanged: (debtIds?: readonly string[]) => void
  onOpenClient: (gid: string) => void
  onSuccess: (message: string) => void
}

/** The sheet of a client, and what can be done from it. */
export function ClientDialogs({ selected, owed, people, today, onChanged, onOpenClient, onSuccess }: ClientDialogsProps) {
  const { user, profile } = useAuth()
  const userId = user?.id ?? ''
  const { client, dialog, open, close } = selected
  const limits = useQuery(limitsQuery)
  const limit = limits.data?.find((row) => row.client_key === client?.key && row.branch_id === client.branch_id)
  const changed = () => onChanged(client?.debts.map(({ id }) => id))
  const block = useToggleClientBlock(userId || null, changed)

  /** Closing leads back to nothing; from the sheet another dialog takes its place. */
  const isOpen = (name: typeof dialog) => ({ open: dialog === name, onOpenChange: (next: boolean) => !next && close() })

  const prefill: NewDebtPrefill | undefined = client && {
    branch_id: client.branch_id,
    client_name: client.client_name,
    phone: formatUzPhone(client.phone),
    address: client.address ?? '',
    currentRemaining: client.remaining,
    clientLimit: limits.data ? clientCreditLimit(limit) : 0,
  }

  return (
    <>
      <ClientDebtSheet
        {...isOpen('sheet')}
        group={client}
        branchName={people.branchName(client?.branch_id ?? null)}
        contactPhone={people.contactPhone(client?.branch_id ?? '')}
        responsibleName={people.managerName(client?.branch_id ?? '')}
        resolveName={people.nameOf}
        limitAmount={limits.data && clientCreditLimit(limit)}
        isBlocked={limits.data && (limit?.is_blocked ?? false)}
        isDirektor={isDirector(profile?.role)}
        today={today}
        onPay={() => client && open('pay', client.gid)}
        onAddDebt={() => client && open('debt', client.gid)}
        onEditInfo={() => client && open('edit', client.gid)}
        onDelete={() => client && open('delete', client.gid)}
        onToggleBlock={(wanted) => client && void block.toggle(client, wanted)}
        isTogglingBlock={block.isSaving}
        onChanged={changed}
      />
      <ClientPaymentDialog
        {...isOpen('pay')}
        client={client}
        onPaid={(isFullyClosed) => {
          changed()
          onSuccess(isFullyClosed ? '🎉 Qarz muvaffaqiyatli yopildi!' : "✅ To'lov qabul qilindi")
        }}
      />
      <NewDebtDialog
        {...isOpen('debt')}
        userId={userId}
        branchId={profile?.branch_id ?? ''}
        canChooseBranch={isDirector(profile?.role)}
        prefill={prefill}
        employee={{ limit: people.ownCreditLimit, used: usedEmployeeCredit(owed, userId) }}
        onSaved={(debtId) => {
          onChanged([debtId])
          onSuccess('🎉 Qarz rasmiylashtirildi!')
        }}
        onOpenClient={(branchId, key) => onOpenClient(`${branchId}|${key}`)}
      />
      <EditClientDialog {...isOpen('edit')} client={client} onSaved={() => onChanged()} />
      <DeleteClientDialog {...isOpen('delete')} client={client} onDeleted={changed} />
    </>
  )
}
