import { Download } from 'lucide-react'
import { useExport } from '#/core/files/useExport'
import { Button } from '#/core/ui/Button'
import { Menu, MenuContent, MenuItem, MenuTrigger } from '#/core/ui/Menu'
import type { EmployeeDebtExportRow } from './debtJournal'

const FORMATS = ['Excel (.xlsx)', 'CSV', 'PDF'] as const

const loadExports = async () => {
  const [{ exportEmployeeDebts }, { exportEmployeeDebtsCSV, exportEmployeeDebtsPDF }] = await Promise.all([
    import('./exportEmployeeDebts'),
    import('./exportEmployeeDebtsExtra'),
  ])
  const exports = { 'Excel (.xlsx)': exportEmployeeDebts, CSV: exportEmployeeDebtsCSV, PDF: exportEmployeeDebtsPDF }
  return (format: (typeof FORMATS)[number], rows: readonly EmployeeDebtExportRow[], period: string) => exports[format](rows, period)
}

type DebtExportMenuProps = {
  /** Called when a file is wanted. */
  listRows: () => readonly EmployeeDebtExportRow[]
  period: string
  className?: string
}

export function DebtExportMenu({ listRows, period, className }: DebtExportMenuProps) {
  const { run, isRunning } = useExport(loadExports)
  return (
    <Menu>
      <MenuTrigger asChild>
        <Button variant="outline" busy={isRunning} className={className}>
          <Download aria-hidden /> Eksport
        </Button>
      </MenuTrigger>
      <MenuContent align="end">
        {FORMATS.map((format) => (
          <MenuItem key={format} onSelect={() => void run(format, listRows(), period)}>
            {format}
          </MenuItem>
        ))}
      </MenuContent>
    </Menu>
  )
}
