import { TriangleAlert } from 'lucide-react'
import { Link } from 'react-router'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { Notice } from '#/core/ui/Notice'
import { paidAhead, type SalaryBoardRow, unpaidSoFar } from './salaryBoard'
import { useSalaryRow } from './useSalaryRow'

type OpenWagesProps = { userId: string; branchId: string | null }

/** What somebody still gets and what he owes. Asked before he is archived or deleted: afterwards no page pays him. */
export function OpenWages({ userId, branchId }: OpenWagesProps) {
  const { row, today, isError } = useSalaryRow(userId, branchId)
  if (isError) return <Notice tone="warning" icon={TriangleAlert} title="Oyligi va qarzi bor-yo'qligi tekshirilmadi" />
  if (!row) return null
  const unpaid = unpaidSoFar(row, today)
  return (
    <>
      {unpaid > 0 && (
        <Notice tone="warning" icon={TriangleAlert} title={`To'lanmagan oyligi: ${fmtSom(unpaid)}`}>
          Keyin uni hech bir sahifada to'lab bo'lmaydi.{' '}
          <Link to={`/salary?open=${userId}&leaves`} className="font-semibold underline">
            Avval to'lash
          </Link>
        </Notice>
      )}
      <OwnDebt loan={row.loan} ahead={paidAhead(row, today)} />
    </>
  )
}

function OwnDebt({ loan, ahead }: Pick<SalaryBoardRow, 'loan'> & { ahead: number }) {
  const owes = sumMoney([loan, ahead])
  return (
    owes > 0 && (
      <Notice tone="warning" icon={TriangleAlert} title={`Xodim qaytarishi kerak: ${fmtSom(owes)}`}>
        {loan > 0 && <p>Qarzi: {fmtSom(loan)}</p>}
        {ahead > 0 && <p>Ishlagan kunlaridan ortiq olgan oyligi: {fmtSom(ahead)}</p>}
      </Notice>
    )
  )
}
