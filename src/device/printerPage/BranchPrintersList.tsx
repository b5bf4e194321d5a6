import { queryOptions, useQuery } from '@tanstack/react-query'
import { Printer } from 'lucide-react'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { formatDateTime } from '#/core/days'
import { useBranchNames, useStaffNames } from '#/core/query/referenceData'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { ListRow } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'

const printersQuery = queryOptions({
  queryKey: ['printer-devices'],
  queryFn: async () => {
    const { data } = await backendClient.from('printer_devices').select('*').order('updated_at', { ascending: false }).throwOnError()
    return data
  },
})

/** What each phone has last reported of its printer: the director sees all, a manager those of his branch. */
export function BranchPrintersList() {
  const printers = useQuery(printersQuery)
  const branches = useBranchNames()
  const staff = useStaffNames()
  useRealtimeTable('printer_devices', [printersQuery.queryKey])

  return (
    <Card className="px-0 pb-1">
      <h2 className="px-4 pb-3 font-bold text-lg">Filiallar printerlari</h2>
      <Loaded query={printers}>
        {(rows) =>
          rows.length === 0 ? (
            <EmptyState icon={Printer} title="Hali printer ulanmagan." />
          ) : (
            rows.map((row) => (
              <ListRow
                key={row.id}
                title={`${row.printer_name || row.printer_address || 'Tanlanmagan'} · ${row.paper_width} mm`}
                detail={`${branches.get(row.branch_id ?? '') ?? '—'} · ${staff.get(row.user_id) ?? '—'}`}
                end={
                  <span className="block font-normal text-ink-2 text-sm">
                    {signOf(row, rows)} {dayAndTime(row.last_checked_at)}
                    <br />🧾 {dayAndTime(row.last_printed_at)}
                  </span>
                }
              />
            ))
          )
        }
      </Loaded>
    </Card>
  )
}

type PrinterRow = Pick<Database['public']['Tables']['printer_devices']['Row'], 'device_id' | 'status'>

/** A phone holds one printer: what an earlier user of it has reported last, the newest first, is over. */
function signOf(row: PrinterRow, rows: readonly PrinterRow[]): string {
  const isLast = rows.find(({ device_id }) => device_id === row.device_id) === row
  if (row.status === 'connected' && isLast) return '🟢'
  return row.status === 'error' ? '⚠️' : '🔴'
}

/** "31.12 09:05" */
const dayAndTime = (moment: string | null): string => formatDateTime(moment).replace(/\.\d{4}/, '') || '—'
