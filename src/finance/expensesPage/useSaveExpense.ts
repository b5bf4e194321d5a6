import { useQueryClient } from '@tanstack/react-query'
import { type DayKey, formatDateDmy } from '#/core/days'
import { hapticSuccess } from '#/core/haptics'
import { fmtSom } from '#/core/numberFormat'
import { refreshHeads } from '#/core/query/queryKeys'
import { invalidateQueryKey } from '#/core/query/tableKeys'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify, showError } from '#/core/ui/toast'
import { createExpense, type OnKept } from './createExpense'
import type { NewExpense } from './expenseForm'

const SOURCE_LABELS: Record<NewExpense['source'], string> = { branch: 'Filial kassasi', director: 'Direktordan' }

/** Answers whether the expense is safe, at the backend or on the device. */
export function useSaveExpense(onKept: OnKept) {
  const client = useQueryClient()
  const { save: store, ...state } = useSaveOnce((expense: NewExpense, id, isRepeated) => createExpense(expense, id, onKept, isRepeated), {
    name: 'expense_new',
    about: ({ branch_id, source, turi }) => [branch_id, source, turi].join(),
    beside: ['sabab'],
  })

  /** `shiftDay`: under which it will be booked, as far as the form knows. */
  async function save(expense: NewExpense, shiftDay: DayKey = expense.sana): Promise<boolean> {
    const result = await store(expense)
    if (!result) return false
    if (!result.ok) {
      showError(result.error)
      return false
    }
    hapticSuccess()
    if (result.isWaiting) {
      const moved = shiftDay === expense.sana ? '' : `. ${formatDateDmy(shiftDay)} smenasiga yoziladi.`
      notify.info('Qurilmada saqlandi', { description: `Internet qaytganda avtomatik yuboriladi${moved}` })
      return true
    }
    if (result.earlier) tellEarlier(fmtSom(result.stands), result.earlier)
    else {
      notify.success('Muvaffaqiyat', {
        description: `Xarajat kiritildi (${SOURCE_LABELS[expense.source]}). ${formatDateDmy(result.sana)} smenasiga yozildi.`,
      })
    }
    void refreshHeads(client, 'expenses', 'cash_ledger', 'cash_ledger_balances')
    void invalidateQueryKey(client, 'dashboard')
    return true
  }

  return { ...state, save }
}
