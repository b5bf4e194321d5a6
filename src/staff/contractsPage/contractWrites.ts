import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { queryClient } from '#/core/query/queryClient'
import { renderContractFiles, resolveStampUrl } from './contractDocument'
import { type ContractForm, toContractColumns } from './contractForm'
import { type ContractStatus, contractsQuery, type EmploymentContract, type ListedContract } from './contracts'

// `isRepeated` comes from `useSaveOnce`: what a first attempt has stored without an answer is a success.

type Changes = Database['public']['Tables']['employment_contracts']['Update']
type Outcome = { ok: true } | { ok: false; error: string }

const CHANGED = "Shartnoma o'zgargan, qaytadan oching"
const LONGEST_SIGNATURE = 100_000
const cutSignature = (image: string | null) => image?.slice(0, LONGEST_SIGNATURE) ?? null

/** `change` answers whether the contract still was as the user saw it; `isStored` looks whether it already is as he wants it. */
async function write(change: () => Promise<boolean>, isStored: false | (() => Promise<boolean>)): Promise<Outcome> {
  try {
    if ((await change()) || (isStored && (await isStored()))) return { ok: true }
    return { ok: false, error: CHANGED }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  } finally {
    void queryClient.invalidateQueries({ queryKey: contractsQuery.queryKey })
  }
}

type Seen = Pick<EmploymentContract, 'id' | 'submission_count'>

/** Only while nobody has sent, decided or cancelled it since it was opened. */
async function update({ id, submission_count }: Seen, from: readonly ContractStatus[], changes: Changes): Promise<boolean> {
  const seen = backendClient.from('employment_contracts').update(changes).eq('id', id).eq('submission_count', submission_count)
  const { data } = await withTimeout(seen.in('status', from).select('id').throwOnError())
  return data.length > 0
}

async function read(id: string) {
  const contract = backendClient.from('employment_contracts').select('status, decided_by').eq('id', id).maybeSingle()
  return (await withTimeout(contract.throwOnError())).data
}

// The employee -------------------------------------------------------------------------------------------------------------

type Filled = { contract: EmploymentContract; form: ContractForm; submit: boolean }

export function saveContractForm({ contract, form, submit }: Filled, _id: string, isRepeated: boolean): Promise<Outcome> {
  const now = new Date().toISOString()
  const changes: Changes = {
    ...toContractColumns(form),
    employee_signature_url: cutSignature(form.signature),
    status: submit ? 'submitted' : 'draft',
    ...(submit && {
      submitted_at: now,
      employee_signed_at: now,
      last_resubmitted_at: contract.status === 'rejected' ? now : null,
      submission_count: contract.submission_count + 1,
      rejection_reason: null,
    }),
  }
  return write(
    () => update(contract, ['draft', 'rejected'], changes),
    isRepeated && submit && (async () => (await read(contract.id))?.status === 'submitted'),
  )
}

// The director -------------------------------------------------------------------------------------------------------------

export type ContractDecision = { contract: EmploymentContract; directorId: string } & ({ signature: string } | { reason: string })

export function decideContract(
  { contract, directorId, ...decision }: ContractDecision,
  _id: string,
  isRepeated: boolean,
): Promise<Outcome> {
  const decided = { decided_by: directorId, decided_at: new Date().toISOString() }
  const isApproval = 'signature' in decision
  return write(
    async () => {
      const changes = isApproval
        ? await approve({ ...contract, ...decided }, decision.signature)
        : { status: 'rejected' as const, rejection_reason: decision.reason.trim() || "Sabab ko'rsatilmagan" }
      return update(contract, ['submitted'], { ...changes, ...decided })
    },
    isRepeated &&
      (async () => {
        const stored = await read(contract.id)
        return stored?.status === (isApproval ? 'approved' : 'rejected') && stored.decided_by === directorId
      }),
  )
}

/** The signed document first: a contract is approved only when it exists. */
async function approve(contract: EmploymentContract, signature: string): Promise<Changes> {
  const stamp_url = await resolveStampUrl()
  const { pdfPath, jpgPath } = await renderContractFiles(contract, stamp_url, signature, contract.employee_signature_url ?? '')
  return {
    status: 'approved',
    director_signature_url: cutSignature(signature),
    pdf_url: pdfPath,
    jpg_url: jpgPath,
    stamp_url,
    rejection_reason: null,
  }
}

type Cancelled = { id: string; reason: string }

/** The backend tells the employee and gives him a new one to fill in. */
export function cancelContract({ id, reason }: Cancelled, _id: string, isRepeated: boolean): Promise<Outcome> {
  return write(async () => {
    const { error } = await withTimeout(backendClient.rpc('cancel_contract', { _contract_id: id, _reason: reason.trim() || null }))
    if (error && !(isRepeated && (await read(id))?.status === 'cancelled')) throw error
    return true
  }, false)
}

export function deleteContract({ id, status, submission_count }: ListedContract, _id: string, isRepeated: boolean): Promise<Outcome> {
  return write(
    async () => {
      const seen = backendClient.from('employment_contracts').delete().eq('id', id).eq('submission_count', submission_count)
      return (await withTimeout(seen.eq('status', status).select('id').throwOnError())).data.length > 0
    },
    isRepeated && (async () => (await read(id)) === null),
  )
}

/** Asks those who have not sent theirs; `resend_contracts` also gives one to everybody who has none. Answers how many colleagues were told. */
export async function askForContracts(
  call: 'send_contract_reminders' | 'resend_contracts',
): Promise<{ ok: true; told: number } | { ok: false; error: string }> {
  try {
    const { data } = await withTimeout(backendClient.rpc(call).throwOnError())
    return { ok: true, told: data ?? 0 }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}
