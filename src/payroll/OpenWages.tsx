import { useQuery } from '@tanstack/react-query'
import { TriangleAlert } from 'lucide-react'
import { Link } from 'react-router'
import { fmtSom } from '#/core/numberFormat'
import { Notice } from '#/core/ui/Notice'
import { buildSalaryBoard, unpaidSoFar } from './salaryBoard'
import { salaryBoardQuery } from './salaryPage/boardQuery'

type OpenWagesProps = { userId: string; branchId: string | null }

/** What somebody has not been paid yet. Asked before he is archived: afterwards no page pays him. */
export function OpenWages({ userId, branchId }: OpenWagesProps) {
  const board = useQuery(salaryBoardQuery(branchId))
  if (board.isError) return <Notice tone="warning" icon={TriangleAlert} title="To'lanmagan oyligi bor-yo'qligi tekshirilmadi" />
  const row = board.data && buildSalaryBoard(board.data).find(({ emp }) => emp.user_id === userId)
  const owed = row ? unpaidSoFar(row, board.data.today) : 0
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
