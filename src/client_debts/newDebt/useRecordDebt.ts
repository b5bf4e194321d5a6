import { useRef } from 'react'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { todayYmd } from '#/core/days'
import { toAmount } from '#/core/money'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { toast } from '#/core/ui/toast'
import { uploadDebtAttachment, voiceExtension } from '../attachments/debtFiles'
import { isRefusal, useUnanswered } from '../clientDebtsPage/unanswered'
import {
  type DebtEntry,
  describeMatch,
  type EmployeeCredit,
  findGap,
  type KnownClient,
  keyOfEntry,
  type NewDebtPrefill,
  phoneOf,
  type Refusal,
  refuseCredit,
} from './debtEntry'
import { findClient } from './findClient'

type Outcome = { ok: true; notice?: Refusal } | ({ ok: false } & Refusal)

const TAKEN_KEY_CODE = '23505'
const failure = (error: unknown): Outcome => ({ ok: false, title: 'Xatolik', description: toFriendlyError(error) })

type RecordDebtOptions = { userId: string; prefill?: NewDebtPrefill; employee: EmployeeCredit; onSaved: () => void }

/** Checks a debt, stores its files and then itself, once. `save` tells the user why it was refused. */
export function useRecordDebt({ userId, prefill, employee, onSaved }: RecordDebtOptions) {
  const unanswered = useUnanswered<DebtEntry>()
  /** What the dialog knows of the client, for when the backend cannot be asked. */
  const shown = useRef<KnownClient>(describeMatch(undefined))

  const { save: store, isSaving } = useSaveOnce(
    async (entry: DebtEntry, id): Promise<Outcome> => {
      const client = `${entry.branch_id}|${keyOfEntry(entry)}`
      const earlier = unanswered.find(id, client)
      try {
        if (earlier && (await isStored(earlier.id))) {
          unanswered.forget()
          const isChanged = earlier.id !== id
          return { ok: true, notice: isChanged ? { title: "Qarz birinchi kiritilgan ma'lumotlar bilan saqlangan" } : undefined }
        }
      } catch (error) {
        return failure(error)
      }

      const refusal = findGap(entry, prefill !== undefined) ?? refuseCredit(entry, await askForClient(entry), employee)
      if (refusal) return { ok: false, ...refusal }

      const photo_url = entry.photo && (await uploadDebtAttachment(userId, entry.photo, 'jpg'))
      const voice_url =
        entry.voice && (!entry.photo || photo_url) && (await uploadDebtAttachment(userId, entry.voice, voiceExtension(entry.voice)))
      if ((entry.photo && !photo_url) || (entry.voice && !voice_url)) {
        const title = entry.photo && !photo_url ? 'Rasm yuklanmadi' : 'Ovozli xabar yuklanmadi'
        return { ok: false, title, description: 'Internetni tekshirib qayta urining' }
      }

      unanswered.keep(id, client, entry)
      try {
        await insertDebt({ ...rowOf(entry, userId), id, photo_url: photo_url || null, voice_url: voice_url || null })
        unanswered.forget()
        return { ok: true }
      } catch (error) {
        if (isRefusal(error)) unanswered.forget()
        return failure(error)
      }
    },
    { name: 'debt_new', about: (entry) => `${entry.branch_id} ${keyOfEntry(entry)}` },
  )

  /** The block and the debts of the moment: the dialog may have been open for long, or faster than its own search. */
  async function askForClient(entry: DebtEntry): Promise<KnownClient> {
    const phone = phoneOf(entry)
    try {
      const matches = await findClient(phone ? { phone } : { name: entry.client_name.trim() })
      const match = matches.find(({ branch_id, key }) => branch_id === entry.branch_id && key === keyOfEntry(entry))
      return describeMatch(match, prefill)
    } catch (error) {
      logFailure('findClient', error)
      return shown.current
    }
  }

  async function save(entry: DebtEntry, client: KnownClient): Promise<boolean> {
    shown.current = client
    const result = await store(entry)
    if (!result) return false
    if (!result.ok) {
      toast({ title: result.title, description: result.description, destructive: true })
      return false
    }
    if (result.notice) toast(result.notice)
    onSaved()
    return true
  }

  return { save, isSaving, leave: unanswered.leave }
}

const rowOf = (entry: DebtEntry, userId: string) => {
  const amount = toAmount(entry.amount)
  return {
    branch_id: entry.branch_id,
    client_name: entry.client_name.trim(),
    phone: phoneOf(entry),
    address: entry.address.trim() || null,
    notes: entry.notes.trim() || null,
    amount,
    remaining_amount: amount,
    debt_date: todayYmd(),
    due_date: entry.due_date,
    source_type: entry.kind,
    employee_id: userId,
    created_by_employee_id: userId,
  }
}

type DebtRow = ReturnType<typeof rowOf> & { id: string; photo_url: string | null; voice_url: string | null }

async function insertDebt(row: DebtRow): Promise<void> {
  const { error } = await withTimeout(backendClient.from('client_debts').insert(row))
  if (error && error.code !== TAKEN_KEY_CODE) throw error
}

async function isStored(id: string): Promise<boolean> {
  const { data } = await withTimeout(backendClient.from('client_debts').select('id').eq('id', id).throwOnError())
  return data.length > 0
}
