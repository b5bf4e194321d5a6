import { useRef } from 'react'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { compareWith, type Earlier, isChanged, storeOnce } from '#/core/backend/storeOnce'
import { todayYmd } from '#/core/days'
import { toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { toast } from '#/core/ui/toast'
import { uploadDebtAttachment, voiceExtension } from '../attachments/debtFiles'
import {
  type DebtEntry,
  type DebtFiles,
  describeMatch,
  type EmployeeCredit,
  findGap,
  type KnownClient,
  keyOfEntry,
  type NewDebtPrefill,
  phoneOf,
  type Refusal,
  refuseCredit,
  type TypedDebt,
} from './debtEntry'
import { findClient } from './findClient'

type Refused = { ok: false } & Refusal
/** With `earlier`, an attempt had arrived before: `stands` says what. */
type Outcome = { ok: true; id: string; stands: string; earlier?: Earlier } | Refused

const failure = (error: unknown): Refused => ({ ok: false, title: 'Xatolik', description: toFriendlyError(error) })

type RecordDebtOptions = {
  open: boolean
  userId: string
  prefill?: NewDebtPrefill
  employee: EmployeeCredit
  onSaved: (debtId: string) => void
}

/** Checks a debt, stores its files and then itself, once. `save` tells the user why it was refused. */
export function useRecordDebt({ open, userId, prefill, employee, onSaved }: RecordDebtOptions) {
  /** No part of the entry: with another photo it is still the same debt. `client` is what the dialog knows of him. */
  const beside = useRef<DebtFiles & { client: KnownClient }>({ photo: undefined, voice: undefined, client: describeMatch(undefined) })

  const { save: store, isSaving } = useSaveOnce(
    async (typed: TypedDebt, id, isRepeated): Promise<Outcome> => {
      // The dialog may be closed and opened for somebody else before this one is stored.
      const { client, ...files } = beside.current
      const entry = { ...typed, ...files }
      try {
        const stored = isRepeated ? await withTimeout(readDebt(id)) : null
        if (stored) return { ok: true, id, stands: describeDebt(stored), earlier: compareWith(traitsOf(entry), stored) }
      } catch (error) {
        return failure(error)
      }

      const refusal = findGap(entry, prefill !== undefined) ?? refuseCredit(entry, await askForClient(entry, client), employee)
      if (refusal) return { ok: false, ...refusal }

      const photo_url = entry.photo && (await uploadDebtAttachment(userId, entry.photo, 'jpg'))
      const voice_url =
        entry.voice && (!entry.photo || photo_url) && (await uploadDebtAttachment(userId, entry.voice, voiceExtension(entry.voice)))
      if ((entry.photo && !photo_url) || (entry.voice && !voice_url)) {
        const title = entry.photo && !photo_url ? 'Rasm yuklanmadi' : 'Ovozli xabar yuklanmadi'
        return { ok: false, title, description: 'Internetni tekshirib qayta urining' }
      }

      try {
        const row = { ...rowOf(entry, userId), id, photo_url: photo_url || null, voice_url: voice_url || null }
        const stored = await storeOnce(insertDebt(row), () => readDebt(id), isRepeated)
        if (stored && isChanged(traitsOf(entry), stored)) return { ok: true, id, stands: describeDebt(stored), earlier: 'changed' }
        return { ok: true, id, stands: describeDebt(row) }
      } catch (error) {
        return failure(error)
      }
    },
    {
      name: 'client_debt',
      about: null,
      // Who has no phone is known by his name alone.
      beside: (typed) => (phoneOf(typed) ? ['client_name', 'address', 'notes'] : ['address', 'notes']),
      open,
    },
  )

  /** The block and the debts of the moment: the dialog may have been open for long, or faster than its own search. */
  async function askForClient(entry: DebtEntry, shown: KnownClient): Promise<KnownClient> {
    const phone = phoneOf(entry)
    try {
      const matches = await findClient(phone ? { phone } : { name: entry.client_name.trim() })
      const match = matches.find(({ branch_id, key }) => branch_id === entry.branch_id && key === keyOfEntry(entry))
      return describeMatch(match, prefill)
    } catch (error) {
      logFailure('findClient', error)
      return shown
    }
  }

  async function save({ photo, voice, ...entry }: DebtEntry, client: KnownClient): Promise<boolean> {
    beside.current = { photo, voice, client }
    const result = await store(entry)
    if (!result) return false
    if (!result.ok) {
      toast({ title: result.title, description: result.description, destructive: true })
      return false
    }
    if (result.earlier) tellEarlier(result.stands, result.earlier)
    onSaved(result.id)
    return true
  }

  return { save, isSaving }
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

const insertDebt = async (row: DebtRow) => (await backendClient.from('client_debts').insert(row).throwOnError()).data

type Debt = { client_name: string; phone: string | null; amount: number }
const describeDebt = ({ client_name, phone, amount }: Debt) => [fmtSom(amount), client_name, phone].filter(Boolean).join(', ')

/** By what a corrected entry is told from the one that stands. */
const traitsOf = (entry: DebtEntry) => ({
  client_name: entry.client_name.trim(),
  phone: phoneOf(entry),
  amount: toAmount(entry.amount),
  due_date: entry.due_date,
  notes: entry.notes.trim(),
  source_type: entry.kind,
  hasPhoto: entry.photo !== undefined,
  hasVoice: entry.voice !== undefined,
})

async function readDebt(id: string) {
  const debts = backendClient.from('client_debts').select('client_name, phone, amount, due_date, notes, source_type, photo_url, voice_url')
  const { data } = await debts.eq('id', id).maybeSingle().throwOnError()
  if (!data) return null
  const { photo_url, voice_url, ...typed } = data
  return { ...typed, hasPhoto: Boolean(photo_url), hasVoice: Boolean(voice_url) }
}
