import { FileSpreadsheet } from 'lucide-react'
import { useState } from 'react'
import { useExport } from '#/core/files/useExport'
import { branchChoices } from '#/core/query/referenceData'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Checkbox } from '#/core/ui/form/Checkbox'
import { Field } from '#/core/ui/form/Field'
import { Select } from '#/core/ui/form/Select'
import { Spinner } from '#/core/ui/Spinner'
import { notify } from '#/core/ui/toast'
import type { SupplierType } from '../supplierDebt'
import { type AktSverkaOptions, categoryName } from './aktSverkaRows'
import { PeriodFields } from './PeriodFields'

type AktSverkaExportDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  isDirector: boolean
  /** Among which the director chooses. */
  branches: readonly { id: string; nom: string }[]
  defaultBranchId?: string | null
  exportedByName?: string
  exportedByRole?: string
} & ({ mode: 'single'; supplierId: string; supplierName?: string } | { mode: 'category'; supplierType: SupplierType })

type Exports = typeof import('./exportAktSverka')

const loadExports = async () => {
  const exports = await import('./exportAktSverka')
  return (write: (code: Exports) => Promise<boolean>) => write(exports)
}

const ALL = 'all'

/** The account with one distributor, or with all of a variant, as a file that both sides sign. */
export function AktSverkaExportDialog(props: AktSverkaExportDialogProps) {
  const { open, onOpenChange, isDirector, branches, defaultBranchId, exportedByName, exportedByRole } = props
  const [period, setPeriod] = useState<Pick<AktSverkaOptions, 'from' | 'to'>>({})
  const [chosenBranch, setChosenBranch] = useState<string>()
  const [onlyDebtors, setOnlyDebtors] = useState(false)
  const [includeClosed, setIncludeClosed] = useState(true)
  const { run, isRunning } = useExport(loadExports, 'Eksportda xato')
  const branch = (isDirector && chosenBranch) || defaultBranchId || ALL

  async function save(format: 'xlsx' | 'csv') {
    const options: AktSverkaOptions = { ...period, branchId: branch === ALL ? null : branch, onlyDebtors, includeClosed }
    const exporter = { exportedByName, exportedByRole }
    const isSaved = await run((code) => {
      if (props.mode === 'category') return code.exportCategoryAktSverkaXlsx(props.supplierType, options, exporter)
      if (format === 'csv') return code.exportSupplierAktSverkaCsv(props.supplierId, options)
      return code.exportSupplierAktSverkaXlsx(props.supplierId, options, exporter)
    })
    if (!isSaved) return
    notify.success('✅ Eksport tayyor', { description: 'Akt-sverka yuklab olindi' })
    onOpenChange(false)
  }

  return (
    <Dialog open={open} onOpenChange={(next) => !isRunning && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>
            <FileSpreadsheet aria-hidden className="mr-2 inline size-5 -translate-y-0.5 text-primary" />
            Excel Akt-Sverka
          </DialogTitle>
          <DialogDescription>
            {props.mode === 'category'
              ? `Kategoriya: ${categoryName(props.supplierType)}`
              : props.supplierName && `Distribyutor: ${props.supplierName}`}
          </DialogDescription>
        </DialogHeader>
        <PeriodFields {...period} onChange={(change) => setPeriod({ ...period, ...change })} />
        {isDirector && (
          <Field label="Filial">
            <Select value={branch} onChange={setChosenBranch} options={branchChoices(branches, ALL)} />
          </Field>
        )}
        {props.mode === 'category' && (
          <div>
            <Checkbox label="Faqat qarzdorlar" checked={onlyDebtors} onChange={setOnlyDebtors} />
            <Checkbox label="Yopilganlarni ham qo'shish (balans = 0)" checked={includeClosed} onChange={setIncludeClosed} />
          </div>
        )}
        <p className="text-ink-3 text-sm">
          ⚡ Ma'lumotlar har eksportda <b>real bazadan</b> olinadi (cache yo'q). Debit/Kredit/Balans avtomatik.
        </p>
        <DialogFooter>
          {props.mode === 'single' && (
            <Button variant="outline" disabled={isRunning} onClick={() => save('csv')}>
              CSV
            </Button>
          )}
          <Button disabled={isRunning} onClick={() => save('xlsx')}>
            {isRunning && <Spinner />}
            {isRunning ? 'Tayyorlanmoqda...' : 'Excel yuklab olish'}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
