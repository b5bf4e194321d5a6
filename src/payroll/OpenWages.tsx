import { useQuery } from '@tanstack/react-query'
import { TriangleAlert } from 'lucide-react'
import { Link } from 'react-router'
import { daysBetween } from '#/core/days'
import { sumMoney, toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { Notice } from '#/core/ui/Notice'
import { buildSalaryBoard, type SalaryBoardAnswer } from './salaryBoard'
import { salaryBoardQuery } from './salaryPage/boardQuery'

type OpenWagesProps = { userId: string; branchId: string | null }

/** What somebody has not been paid yet. Asked before he is archived: afterwards no page pays him. */
export function OpenWages({ userId, branchId }: OpenWagesProps) {
  const board = useQuery(salaryBoardQuery(branchId))
  if (board.isError) return <Notice tone="warning" icon={TriangleAlert} title="To'lanmagan oyligi bor-yo'qligi tekshirilmadi" />
  const owed = board.data ? wagesOwed(board.data, userId) : 0
  if (owed <= 0) return null
  return (
    <Notice tone="warning" icon={TriangleAlert} title={`To'lanmagan oyligi: ${fmtSom(owed)}`}>
      Arxivdan so'ng uni hech bir sahifada to'lab bo'lmaydi.{' '}
      <Link to={`/salary?open=${userId}`} className="font-semibold underline">
        Avval to'lash
      </Link>
    </Notice>
  )
}

/** Of the running cycle only the days that have begun. */
export function wagesOwed(board: SalaryBoardAnswer, userId: string): number {
  const row = buildSalaryBoard(board).find(({ emp }) => emp.user_id === userId)
  if (!row?.currentCycle) return row?.debt ?? 0
  const { st, start, base } = row.currentCycle
  const earned = Math.round((toAmount(base) * (daysBetween(start, board.today) + 1)) / st.length)
  return sumMoney([row.debt, Math.min(st.remaining, Math.max(0, earned - st.paid))])
}
