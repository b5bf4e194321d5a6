import { queryOptions, useQuery } from '@tanstack/react-query'
import { ChartColumn } from 'lucide-react'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { type DayKey, periodStart } from '#/core/days'
import { Amount } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { Loaded } from '#/core/ui/Loaded'
import { Table } from '#/core/ui/Table'
import { useToday } from '#/core/useToday'
import { sumSalaries } from './salaryStats'
import { activeStaffQuery } from './staffQueries'

const salaryStatsQuery = (today: DayKey) =>
  queryOptions({
    queryKey: ['salary-stats', periodStart('month', today)] as const,
    queryFn: async ({ client }) => {
      const [payments, staff] = await Promise.all([
        fetchAllPages((from, to) => readPayments(periodStart('year', today)).range(from, to), { pageSize: 1000 }),
        client.fetchQuery({ ...activeStaffQuery(null), staleTime: 0 }),
      ])
      return sumSalaries(payments, staff, periodStart('month', today))
    },
    staleTime: 0,
  })

const readPayments = (since: DayKey) =>
  backendClient
    .from('salary_payments')
    .select('user_id, paid_amount, loan_deduction, jami_maosh, payment_date')
    .gte('payment_date', since)
    .eq('is_deleted', false)
    .order('created_at')
    .order('id')

/** What every employee was paid this month and this year. */
export function SalaryStatsTable() {
  const today = useToday()
  const stats = useQuery(salaryStatsQuery(today))
  return (
    <Card className="grid gap-3">
      <h2 className="flex items-center gap-2">
        <ChartColumn aria-hidden className="size-5 text-primary" /> Oylik statistikasi ({today.slice(0, 4)})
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
