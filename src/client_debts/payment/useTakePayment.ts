import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { formatUz } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { toast } from '#/core/ui/toast'
import { type CLIENT_PAYMENT_METHODS, type ClientGroup, clientKeyOf, sumOf } from '../clientDebts'
import { isRefusal, useUnanswered } from '../clientDebtsPage/unanswered'

export type PaymentMethod = keyof typeof CLIENT_PAYMENT_METHODS
export type PaymentEntry = { gid: string; amount: number; method: PaymentMethod; note: string }

type Attempt = { amount: number; isAll: boolean; before: string | null }
type Outcome = { ok: true; isFullyClosed: boolean; notice?: string } | { ok: false; title: string; description: string }

const failure = (error: unknown): Outcome => ({ ok: false, title: 'Xatolik', description: toFriendlyError(error) })

/** Takes a repayment, once. `save` tells the user why it was refused, and otherwise answers whether the client owes nothing more. */
export function useTakePayment(client: ClientGroup | undefined, userId: string) {
  const unanswered = useUnanswered<Attempt>()

  const { save: store, isSaving } = useSaveOnce(
    async (entry: PaymentEntry, id): Promise<Outcome> => {
      if (!client) return failure(null)
      const earlier = unanswered.find(id, client.gid)
      try {
        if (earlier && (await hasArrived(client, userId, earlier.sent))) {
          unanswered.forget()
          const { amount, isAll } = earlier.sent
          const notice = amount === entry.amount ? undefined : `Avval kiritilgan ${formatUz(amount)} so'm qabul qilingan`
          return { ok: true, isFullyClosed: isAll, notice }
        }
        if (entry.amount <= 0 || entry.amount > client.remaining) {
          return { ok: false, title: "Noto'g'ri summa", description: `Maksimal: ${formatUz(client.remaining)} so'm` }
        }
        const before = await newestPayment(client.branch_id, userId)
        unanswered.keep(id, client.gid, { amount: entry.amount, isAll: entry.amount === client.remaining, before })
      } catch (error) {
        return failure(error)
      }

      try {
        const isFullyClosed = await applyPayment(client, entry)
        unanswered.forget()
        return { ok: true, isFullyClosed }
      } catch (error) {
        if (isRefusal(error)) unanswered.forget()
        return failure(error)
      }
    },
    { name: 'debt_payment', about: ({ gid }) => gid },
  )

  async function save(entry: PaymentEntry): Promise<{ isFullyClosed: boolean } | undefined> {
    const result = await store(entry)
    if (!result) return
    if (!result.ok) {
      toast({ title: result.title, description: result.description, destructive: true })
      return
    }
    if (result.notice) toast({ title: result.notice })
    return result
  }

  return { save, isSaving, leave: unanswered.leave }
}

const LIMIT_MS = 10_000

async function applyPayment(client: ClientGroup, { amount, method, note }: PaymentEntry): Promise<boolean> {
  const args = { _branch_id: client.branch_id, _client_key: client.key, _amount: amount, _method: method, _note: note.trim() || null }
  // What has not left the phone by then must not leave it behind the user's next try.
  const call = backendClient.rpc('apply_client_payment', args).abortSignal(AbortSignal.timeout(LIMIT_MS))
  const { data, error } = await withTimeout(call, LIMIT_MS + 1000, 'apply_client_payment')
  if (error) throw error
  return (data as { fully_closed?: boolean } | null)?.fully_closed === true
}

// A repayment has no id that the device could look for. Its rows are known by who took the money, from whom, and that they are new.

const ownPayments = (branchId: string, userId: string) =>
  backendClient
    .from('client_debt_payments')
    .select('amount, created_at, client_debts(client_name, phone)')
    .eq('branch_id', branchId)
    .eq('paid_by', userId)
    .order('created_at', { ascending: false })

async function newestPayment(branchId: string, userId: string): Promise<string | null> {
  const { data } = await withTimeout(ownPayments(branchId, userId).limit(1).throwOnError())
  return data[0]?.created_at ?? null
}

async function hasArrived({ branch_id, key }: ClientGroup, userId: string, { amount, before }: Attempt): Promise<boolean> {
  const payments = ownPayments(branch_id, userId)
  const { data } = await withTimeout((before ? payments.gt('created_at', before) : payments).throwOnError())
  const ofClient = data.filter(({ client_debts: debt }) => debt && clientKeyOf(debt.client_name, debt.phone) === key)
  return sumOf(ofClient, 'amount') === amount
}
