import { directorIds, sendNotices } from '#/core/notices'
import { formatUz } from '#/core/numberFormat'
import type { NewExpense } from './expenseForm'

const BIG_EXPENSE_THRESHOLD = 1_000_000

export const isBigExpense = ({ miqdor }: Pick<NewExpense, 'miqdor'>): boolean => miqdor > BIG_EXPENSE_THRESHOLD

export async function tellDirectors({ miqdor, turi }: NewExpense, author: string, branch: string): Promise<void> {
  await sendNotices(await directorIds(), {
    title: 'Katta xarajat kiritildi',
    message: `${author} ${branch} filialida ${formatUz(miqdor)} so'm (${turi}) xarajat kiritdi`,
    type: 'warning',
    link: '/expenses',
  })
}
