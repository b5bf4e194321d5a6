import { useQueryClient } from '@tanstack/react-query'
import { useRef } from 'react'
import { fmtSom } from '#/core/numberFormat'
import { refreshHeads } from '#/core/query/queryKeys'
import { useInvalidateDashboards } from '#/core/query/useInvalidateDashboards'
import { tellEarlier } from '#/core/ui/tellEarlier'
import type { Attempt } from '../../entry/storeNew'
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
export function usePaymentEntry<Entry extends { amount: number }>({ form, pay, tell, onClose, onPaid }: PaymentEntry<Entry>) {
  const refreshMoney = useRefreshMoney()
  const stoodBefore = useRef(false)
  return useEntry<Entry>({
    form,
    write: async (entry, attempt) => {
      stoodBefore.current = await wasPaidBefore(attempt)
      return pay(entry, attempt)
    },
    onStored: async (entry) => {
      await tell(entry)
      if (stoodBefore.current) tellEarlier(fmtSom(entry.amount), 'same')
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
