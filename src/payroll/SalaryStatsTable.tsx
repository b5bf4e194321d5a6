import { queryOptions, useQuery } from '@tanstack/react-query'
import { ChartColumn } from 'lucide-react'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { parseYmd } from '#/core/days'
import { Amount } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { Loaded } from '#/core/ui/Loaded'
import { Table } from '#/core/ui/Table'
import { currentMonth, type YearMonth } from '#/core/ui/yearMonth'
import { useToday } from '#/core/useToday'
import { sumSalaries } from './salaryStats'
import { activeStaffQuery } from './staffQueries'

const salaryStatsQuery = ({ year, month }: YearMonth) =>
  queryOptions({
    queryKey: ['salary-stats', year, month] as const,
    queryFn: async ({ client }) => {
      const [payments, staff] = await Promise.all([
        fetchAllPages((from, to) => readPayments(year).range(from, to), { pageSize: 1000 }),
        client.fetchQuery({ ...activeStaffQuery(null), staleTime: 0 }),
      ])
      return sumSalaries(payments, staff, month + 1)
    },
    staleTime: 0,
  })

const readPayments = (year: number) =>
  backendClient
    .from('salary_payments')
    .select('user_id, paid_amount, loan_deduction, jami_maosh, oy, yil')
    .eq('yil', year)
    .eq('is_deleted', false)
    .order('created_at')
    .order('id')

/** What every employee was paid this month and this year, by the period for which it was. */
export function SalaryStatsTable() {
  const month = currentMonth(parseYmd(useToday()))
  const stats = useQuery(salaryStatsQuery(month))
  return (
    <Card className="grid gap-3">
      <h2 className="flex items-center gap-2">
        <ChartColumn aria-hidden className="size-5 text-primary" /> Oylik statistikasi ({month.year})
      </h2>
      <Loaded query={stats} failedTitle="Oylik statistikasi yuklanmadi">
        {(rows) =>
          rows.length === 0 ? (
            <EmptyState title="Ma'lumot topilmadi" />
          ) : (
            <Table>
              <thead>
                <tr>
                  <th>Xodim</th>
                  {["Oylik to'lov", 'Oylik chegirma', "Yillik to'lov", 'Yillik chegirma', 'Yillik jami'].map((label) => (
                    <th key={label} className="amount">
                      {label}
                    </th>
                  ))}
                </tr>
              </thead>
              <tbody>
                {rows.map((row) => (
                  <tr key={row.user_id}>
                    <td>{row.ism}</td>
                    <td className="amount">
                      <Amount value={row.monthlyPaid} unit="so'm" />
                    </td>
                    <Deduction value={row.monthlyDeduction} />
                    <td className="amount font-bold">
                      <Amount value={row.yearlyPaid} unit="so'm" />
                    </td>
                    <Deduction value={row.yearlyDeduction} />
                    <td className="amount font-bold text-primary">
                      <Amount value={row.yearlyTotal} unit="so'm" />
                    </td>
                  </tr>
                ))}
              </tbody>
            </Table>
          )
        }
      </Loaded>
    </Card>
  )
}

function Deduction({ value }: { value: number }) {
  return (
    <td className="amount">
      {value > 0 ? (
        <Badge tone="destructive">
          <Amount value={value} />
        </Badge>
      ) : (
        '—'
      )}
    </td>
  )
}
