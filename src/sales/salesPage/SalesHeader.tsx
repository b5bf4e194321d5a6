import { useQuery, useQueryClient } from '@tanstack/react-query'
import { FileSpreadsheet, RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { useExport } from '#/core/files/useExport'
import { syncNow } from '#/core/offline/syncTriggers'
import { refreshHeads } from '#/core/query/queryKeys'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { PageHeader } from '#/core/ui/PageHeader'
import { waitingSalesQuery } from '../cash/waitingSales'

const loadExport = async () => (await import('#/finance/exportExcel')).exportSalesExcel

export function SalesHeader({ isLeader }: { isLeader: boolean }) {
  return <PageHeader title="Kunlik savdo" detail="Kunlik savdo ma'lumotlarini kiriting" action={isLeader && <LeaderActions />} />
}

function LeaderActions() {
  const excel = useExport(loadExport)
  const client = useQueryClient()
  const { data: waitingSales } = useQuery(waitingSalesQuery)
  const unsent = waitingSales?.filter((sale) => !sale.isBeingSaved)
  const [isSyncing, setIsSyncing] = useState(false)

  async function sync() {
    setIsSyncing(true)
    try {
      await syncNow()
    } finally {
      setIsSyncing(false)
      void refreshHeads(client, 'sales')
    }
  }

  return (
    <div className="flex flex-col-reverse items-end gap-1.5 sm:flex-row sm:items-center sm:gap-3">
      {unsent && unsent.length > 0 && <Badge tone="warning">{unsent.length} ta sinxronlanmagan</Badge>}
      <Button variant="quiet" size="small" busy={isSyncing} onClick={sync}>
        <RefreshCw aria-hidden />
        Sinxronlash
      </Button>
      <Button variant="quiet" size="small" busy={excel.isRunning} onClick={() => void excel.run()}>
        <FileSpreadsheet aria-hidden />
        Excel
      </Button>
    </div>
  )
}
