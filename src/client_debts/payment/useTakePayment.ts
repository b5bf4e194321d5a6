import { formatUz } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { toast } from '#/core/ui/toast'
import type { ClientGroup } from '../clientDebts'
import { type PaymentEntry, type Taken, takePayment } from './takePayment'

const NO_CLIENT: Taken = { ok: false, title: 'Xatolik', description: 'Mijoz topilmadi' }

/** Takes a repayment, once. `save` tells the user why it was refused, and otherwise answers whether the client owes nothing more. */
export function useTakePayment(client: ClientGroup | undefined, open: boolean) {
  const { save: store, isSaving } = useSaveOnce(
    async (entry: PaymentEntry, id, isRepeated) => (client ? takePayment(client, entry, id, isRepeated) : NO_CLIENT),
    { name: 'client_payment', about: ({ gid }) => gid, beside: ['note'], open },
  )

  async function save(entry: PaymentEntry): Promise<{ isFullyClosed: boolean } | undefined> {
    const result = await store(entry)
    if (!result) return
    if (!result.ok) {
      toast({ title: result.title, description: result.description, destructive: true })
      return
    }
    if (result.earlier) tellEarlier(`${formatUz(result.amount)} so'm`, result.earlier)
    return result
  }

  return { save, isSaving }
}
