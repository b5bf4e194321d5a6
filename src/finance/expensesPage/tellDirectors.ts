import { backendClient } from '#/core/backend/client'
import { logFailure } from '#/core/backend/requests'
import { formatUz } from '#/core/numberFormat'
import type { NewExpense } from './expenseForm'

const BIG_EXPENSE_THRESHOLD = 1_000_000

export const isBigExpense = ({ miqdor }: Pick<NewExpense, 'miqdor'>): boolean => miqdor > BIG_EXPENSE_THRESHOLD

/** The expense stands already: a notice that fails is nothing to tell its author. */
export async function tellDirectors({ miqdor, turi }: NewExpense, author: string, branch: string): Promise<void> {
  try {
    const { data: directors } = await backendClient.from('profiles').select('user_id').eq('role', 'direktor').throwOnError()
    const notice = {
      title: 'Katta xarajat kiritildi',
      message: `${author} ${branch} filialida ${formatUz(miqdor)} so'm (${turi}) xarajat kiritdi`,
      type: 'warning',
      link: '/expenses',
    } as const
    const notices = directors.flatMap(({ user_id }) => (user_id ? { ...notice, user_id } : []))
    if (notices.length > 0) await backendClient.from('notifications').insert(notices).throwOnError()
  } catch (error) {
    logFailure('tellDirectors', error)
  }
}
