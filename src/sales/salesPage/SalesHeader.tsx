import { useQuery, useQueryClient } from '@tanstack/react-query'
import { FileSpreadsheet, RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { useExport } from '#/core/files/useExport'
import { ModuleGuideButton } from '#/core/moduleGuide/ModuleGuideButton'
import { syncNow } from '#/core/offline/syncTriggers'
import { refreshHeads } from '#/core/query/queryKeys'
import { useBranchNames } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { ActionRow } from '#/core/ui/ActionRow'
import { Badge } from '#/core/ui/Badge'
import { PageHeader } from '#/core/ui/PageHeader'
import { waitingSalesQuery } from '../cash/waitingSales'

// biome-ignore lint/plugin: the workbook belongs to the reports; its code is loaded only when somebody asks for it.
const loadExport = async () => (await import('#/finance/exportExcel')).exportSalesExcel

export function SalesHeader({ isLeader }: { isLeader: boolean }) {
  const { data: waitingSales } = useQuery(waitingSalesQuery)
  const unsent = waitingSales?.filter((sale) => !sale.isBeingSaved).length ?? 0
  return (
    <>
      <PageHeader
        title="Kunlik savdo"
        beside={<ModuleGuideButton moduleKey="sales" />}
        detail="Kunlik savdo ma'lumotlarini kiriting"
        action={isLeader && unsent > 0 && <Badge tone="warning">{unsent} ta sinxronlanmagan</Badge>}
      />
      {isLeader && <LeaderActions />}
    </>
  )
}

function LeaderActions() {
  const excel = useExport(loadExport)
  const { profile } = useAuth()
  const branchNames = useBranchNames()
  const client = useQueryClient()
  const [isSyncing, setIsSyncing] = useState(false)
  const ownBranch = isDirector(profile?.role) ? null : profile?.branch_id

  async function sync() {
    setIsSyncing(true)
    try {
      await syncNow()
    } finally {
      setIsSyncing(false)
      void refreshHeads(client, 'sales')
    }
  }

  const exportSales = () => excel.run(ownBranch ? { id: ownBranch, nom: branchNames.get(ownBranch) ?? '—' } : undefined)

  return (
    <ActionRow
      actions={[
        { label: 'Sinxronlash', icon: RefreshCw, onClick: () => void sync(), busy: isSyncing },
        { label: 'Excel', icon: FileSpreadsheet, onClick: () => void exportSales(), busy: excel.isRunning },
      ]}
    />
  )
}
