import { useQueryClient } from '@tanstack/react-query'
import type { Attempt } from '#/core/backend/storeOnce'
import { fmtSom } from '#/core/numberFormat'
import { refreshHeads } from '#/core/query/queryKeys'
import { useInvalidateDashboards } from '#/core/query/useInvalidateDashboards'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { useEntry } from '../../entry/useEntry'
import { giveUpPayment, wasPaidBefore } from '../doctorBonus'

/** After money has moved: the figures of the whole application are read again. */
export function useRefreshMoney(): () => void {
  const client = useQueryClient()
  const refreshDashboards = useInvalidateDashboards()
  return () => void Promise.all([refreshDashboards(), refreshHeads(client, 'expenses')])
}

type PaymentEntry<Entry> = {
  form: string
  /** Books the payment. */
  pay: (entry: Entry, attempt: Attempt) => Promise<unknown>
  /** Says what was paid, and prints. */
  tell: (entry: Entry) => unknown
  onClose: () => void
  onPaid: () => void
}

/** What the dialogs that pay a doctor have in common. */
export function usePaymentEntry<Entry extends { amount: number; note: string }>({ form, pay, tell, onClose, onPaid }: PaymentEntry<Entry>) {
  const refreshMoney = useRefreshMoney()
  return useEntry({
    form,
    beside: ['note'],
    write: async (entry: Entry, attempt) => {
      const stoodBefore = await wasPaidBefore(attempt)
      await pay(entry, attempt)
      return stoodBefore
    },
    onStored: async (entry, stoodBefore) => {
      await tell(entry)
      if (stoodBefore) tellEarlier(fmtSom(entry.amount), 'same')
    },
    onChanged: () => {
      refreshMoney()
      onPaid()
    },
    onClose,
    undo: giveUpPayment,
    failure: "To'lov amalga oshmadi",
  })
}
