import { useQuery } from '@tanstack/react-query'
import { DatabaseBackup, FileSpreadsheet } from 'lucide-react'
import { useDeferredValue, useState } from 'react'
import { rangeInWords } from '#/core/days'
import { useExport } from '#/core/files/useExport'
import { ModuleGuideButton } from '#/core/moduleGuide/ModuleGuideButton'
import { branchChoices, useBranches } from '#/core/query/referenceData'
import { ActionRow } from '#/core/ui/ActionRow'
import { FilterBar } from '#/core/ui/FilterBar'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { useToday } from '#/core/useToday'
import { useAvgUstama } from '#/sales/useAvgUstama'
import { buildDailyReportRows } from './dailyReportRows'
import { computeFinanceTotals } from './financeTotals'
import { DailyReport } from './reportsPage/DailyReport'
import { DirectorSignatureBlock } from './reportsPage/DirectorSignatureBlock'
import { ReportFigures } from './reportsPage/ReportFigures'
import { ReportPeriodChips } from './reportsPage/ReportPeriodChips'
import { type ReportPreset, reportPeriod } from './reportsPage/reportPeriod'
import { reportQuery, useLiveReport } from './reportsPage/reportQuery'

const loadWorkbook = async () => (await import('./reportsPage/exportPremiumExcel')).exportPremiumExcel
const loadBackup = async () => (await import('./exportExcel')).exportBackupJson

/** What the branches took in, spent and earned in a period. */
export function ReportsPage() {
  const today = useToday()
  const [preset, setPreset] = useState<ReportPreset>('month')
  const [ownDays, setOwnDays] = useState({})
  const [branch, setBranch] = useState('all')
  const { data: branches = [] } = useBranches()
  const period = reportPeriod(preset, ownDays, today)
  const branchId = branch === 'all' ? undefined : branch
  const ustama = useAvgUstama(period.from, period.to, branchId)
  const report = useQuery(reportQuery(period, branchId))
  const excel = useExport(loadWorkbook)
  const backup = useExport(loadBackup)
  useLiveReport()

  const options = branchChoices(branches)
  const branchName = options.find(({ value }) => value === branch)?.label
  const figures = report.data && computeFinanceTotals(report.data.rows, ustama)
  // The days of a year take their time: the figures come first.
  const later = useDeferredValue(report.data)
  const days = later && buildDailyReportRows(later.rows, ustama)

  return (
    <div className="wide-page grid grid-cols-1 gap-3">
      <PageHeader title="Hisobotlar" beside={<ModuleGuideButton moduleKey="finance" />} detail="Kengaytirilgan moliyaviy hisobotlar" />
      <ActionRow
        actions={[
          {
            label: 'Excel',
            icon: FileSpreadsheet,
            onClick: () => void excel.run({ dateRange: period, selectedBranch: branch, branchName }),
            busy: excel.isRunning,
          },
          { label: 'Zaxira nusxa', icon: DatabaseBackup, onClick: () => void backup.run(), busy: backup.isRunning },
        ]}
      />
      <ReportPeriodChips preset={preset} onPreset={setPreset} ownDays={ownDays} onOwnDays={setOwnDays} />
      <FilterBar filters={[{ label: 'Filial', value: branch, onChange: setBranch, options }]} />
      <p className="text-ink-3 text-sm">{rangeInWords(period)}</p>
      <Loaded
        query={report}
        waiting={
          <div className="wait-alone grid gap-3">
            <ReportFigures from={period.from} />
          </div>
        }
        failedTitle="Hisobot yuklanmadi"
      >
        {({ supplierDebt }) => (
          <>
            <ReportFigures from={period.from} figures={figures} supplierDebt={supplierDebt} />
            {days ? <DailyReport days={days} /> : <div className="wait-alone" />}
          </>
        )}
      </Loaded>
      <DirectorSignatureBlock />
    </div>
  )
}
