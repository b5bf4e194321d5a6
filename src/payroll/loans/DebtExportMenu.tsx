import { Download } from 'lucide-react'
import { useExport } from '#/core/files/useExport'
import { Button } from '#/core/ui/Button'
import { Menu, MenuContent, MenuItem, MenuTrigger } from '#/core/ui/Menu'
import type { EmployeeDebtExportRow } from './debtJournal'

const EXPORTS = {
  'Excel (.xlsx)': async () => (await import('./exportEmployeeDebts')).exportEmployeeDebts,
  CSV: async () => (await import('./exportEmployeeDebtsExtra')).exportEmployeeDebtsCSV,
  PDF: async () => (await import('./exportEmployeeDebtsExtra')).exportEmployeeDebtsPDF,
}

type Format = keyof typeof EXPORTS

const loadExport = async () => async (format: Format, rows: readonly EmployeeDebtExportRow[], period: string) =>
  (await EXPORTS[format]())(rows, period)

type DebtExportMenuProps = {
  /** Called when a file is wanted. */
  listRows: () => readonly EmployeeDebtExportRow[]
  period: string
  className?: string
}

export function DebtExportMenu({ listRows, period, className }: DebtExportMenuProps) {
  const { run, isRunning } = useExport(loadExport)
  return (
    <Menu>
      <MenuTrigger asChild>
        <Button variant="outline" busy={isRunning} className={className}>
          <Download aria-hidden /> Eksport
        </Button>
      </MenuTrigger>
      <MenuContent align="end">
        {(Object.keys(EXPORTS) as Format[]).map((format) => (
          <MenuItem key={format} onSelect={() => void run(format, listRows(), period)}>
            {format}
          </MenuItem>
        ))}
      </MenuContent>
    </Menu>
  )
}
