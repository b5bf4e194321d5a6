import { FileSpreadsheet, RefreshCw } from 'lucide-react'
import { formatDateDmy, formatYmd, parseYmd } from '#/core/days'
import { useExport } from '#/core/files/useExport'
import { branchChoices } from '#/core/query/referenceData'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Calendar } from '#/core/ui/Calendar'
import { FilterChips } from '#/core/ui/FilterChips'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { PickingChip } from '#/core/ui/PickingChip'
import { ANALYSIS_PRESETS } from '../directorAnalysis'
import { ALL_BRANCHES } from './directorPeriodQuery'
import type { Analysis } from './useAnalysis'

const loadExport = async () => (await import('./exportDirectorExcel')).exportDirectorExcel

type AnalysisFiltersProps = { analysis: Analysis; syncing: boolean; onSync: () => void }

/** Period and branch of all figures below, which can also be read anew and saved as a workbook. */
export function AnalysisFilters({ analysis, syncing, onSync }: AnalysisFiltersProps) {
  const { preset, customDay, branch, branches, days, totals, rows, expenseGroups, isComplete } = analysis
  const excel = useExport(loadExport)
  const branchName = branches.find(({ id }) => id === branch)?.nom
  const isCustom = preset === 'custom'

  return (
    <>
      <FilterChips
        sticky
        label="Davr"
        value={ANALYSIS_PRESETS.find(({ value }) => value === preset)?.value}
        onChange={analysis.choosePreset}
        options={ANALYSIS_PRESETS}
      >
        <PickingChip label={isCustom && customDay ? formatDateDmy(customDay) : 'Sana tanlash'} isChosen={isCustom}>
          {(close) => (
            <>
              <h2 className="px-1 pb-2">Sanani tanlang</h2>
              <Calendar
                mode="single"
                required
                selected={customDay ? parseYmd(customDay) : undefined}
                defaultMonth={customDay ? parseYmd(customDay) : undefined}
                onSelect={(day: Date) => {
                  analysis.chooseDay(formatYmd(day))
                  close()
                }}
              />
            </>
          )}
        </PickingChip>
      </FilterChips>
      <div className="flex flex-wrap items-center gap-2">
        <div className="min-w-0 flex-1 basis-full sm:basis-40">
          <ListChoice
            aria-label="Filial"
            placeholder="Filial"
            value={branch}
            onChange={analysis.chooseBranch}
            options={branchChoices(branches, ALL_BRANCHES)}
          />
        </div>
        <Button variant="outline" className="min-w-0 flex-1 basis-36" disabled={syncing} onClick={onSync}>
          <RefreshCw aria-hidden className={syncing ? 'animate-spin' : undefined} />
          {syncing ? '...' : 'Sinxronlash'}
        </Button>
        <Button
          variant="outline"
          className="min-w-0 flex-1 basis-28"
          busy={excel.isRunning}
          disabled={!isComplete}
          onClick={() => {
            if (days && totals && rows && expenseGroups) void excel.run({ days, branchName, totals, rows, expenseGroups })
          }}
        >
          <FileSpreadsheet aria-hidden />
          Excel
        </Button>
      </div>
      {preset !== 'today' && (
        <Badge tone="primary" className="justify-self-start">
          {totals?.uniqueWorkers ?? (analysis.hasFailed ? '—' : '...')} xodim ishlagan
        </Badge>
      )}
    </>
  )
}
