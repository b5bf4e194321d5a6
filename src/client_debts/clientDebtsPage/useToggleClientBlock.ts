import { backendClient } from '#/core/backend/client'
import { isTaken, toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { notify, showError } from '#/core/ui/toast'
import { type ClientGroup, DEFAULT_CLIENT_DEBT_LIMIT } from '../clientDebts'

type Toggle = { branchId: string; key: string; name: string; block: boolean }

/** A stopped client gets no more credit. */
export function useToggleClientBlock(userId: string | null, onChanged: () => void) {
  const { save, isSaving } = useSaveOnce(async ({ branchId, key, name, block }: Toggle): Promise<{ ok: boolean }> => {
    const change = { is_blocked: block, blocked_at: block ? new Date().toISOString() : null, blocked_by: block ? userId : null }
    const limits = () => backendClient.from('client_credit_limits')
    const update = () => limits().update(change).eq('branch_id', branchId).eq('client_key', key).select('id').throwOnError()
    try {
      const { data } = await withTimeout(update())
      if (data.length === 0) {
        const row = { branch_id: branchId, client_key: key, client_name: name, limit_amount: DEFAULT_CLIENT_DEBT_LIMIT, created_by: userId }
        const { error } = await withTimeout(limits().insert({ ...row, ...change }))
        // Another director was faster.
        if (isTaken(error)) await withTimeout(update())
        else if (error) throw error
      }
      return { ok: true }
    } catch (error) {
      showError(toFriendlyError(error))
      return { ok: false }
    }
  })

  async function toggle({ branch_id, key, client_name }: ClientGroup, block: boolean) {
    const result = await save({ branchId: branch_id, key, name: client_name, block })
    if (!result?.ok) return
    notify.success(block ? "⛔️ Mijoz to'xtatildi" : '✅ Mijoz qayta ochildi')
    onChanged()
  }
  return { toggle, isSaving }
}
