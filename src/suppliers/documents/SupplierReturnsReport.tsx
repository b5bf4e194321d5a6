import { Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { formatDateDmy, formatDateTime } from '#/core/days'
import { useExport } from '#/core/files/useExport'
import { sumMoney, toAmount } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { branchChoices, useProfilesLite, useStaffChoices } from '#/core/query/referenceData'
import { Amount } from '#/core/ui/Amount'
import { Button } from '#/core/ui/Button'
import { type Filter, FilterBar } from '#/core/ui/FilterBar'
import { Records } from '#/core/ui/Records'
import type { Column } from '#/core/ui/recordColumns'
import type { Supplier } from '../ledger/supplierWrites'
import { useSupplierChoices } from '../ledger/useSupplierChoices'
import { exportSupplierReturnsExcel, printSupplierReturns, type SupplierReturnExportRow } from './exportSupplierReturns'
import { PeriodFields } from './PeriodFields'
import { type CorrectReturns, type ReturnCorrection, ReturnCorrections } from './ReturnCorrections'
import { ALL, filterReturns, nameOf, noReturnsFilter, type RecordNames, type SupplierReturnRow } from './supplierReturns'

type SupplierReturnsReportProps = RecordNames &
  CorrectReturns & {
    returns: readonly SupplierReturnRow[]
    isDirector: boolean
    branches: readonly { id: string; nom: string }[]
    /** Among which the filter offers to choose. */
    suppliers: readonly Supplier[]
    /** Off where all returns are of one distributor. */
    showSupplierFilter?: boolean
  }

const loadExcel = async () => exportSupplierReturnsExcel

/** What was given back to distributors, to be searched, printed and, by the director, corrected. */
export function SupplierReturnsReport(props: SupplierReturnsReportProps) {
  const { returns, isDirector, branches, suppliers, branchNameById, employeeNameById, showSupplierFilter = true, onEdit, onDelete } = props
  const [filter, setFilter] = useState(noReturnsFilter)
  const [correction, setCorrection] = useState<ReturnCorrection>()
  const excel = useExport(loadExcel)
  const change = (part: Partial<typeof filter>) => setFilter({ ...filter, ...part })

  const names = { branchNameById, employeeNameById }
  const shown = filterReturns(returns, filter, names)
  const authorIds = new Set(returns.map(({ created_by }) => created_by))
  const { data: staff = [] } = useProfilesLite({ includeArchived: true })
  const authors = useStaffChoices(staff.filter(({ user_id }) => authorIds.has(user_id)))
  const supplierChoices = useSupplierChoices(suppliers)
  const filters: (Filter | false)[] = [
    isDirector && {
      label: 'Filial',
      value: filter.branchId,
      onChange: (branchId) => change({ branchId }),
      options: branchChoices(branches, ALL),
    },
    showSupplierFilter && {
      label: 'Distribyutor',
      value: filter.supplierId,
      onChange: (supplierId) => change({ supplierId }),
      options: [{ value: ALL, label: 'Barcha distribyutorlar' }, ...supplierChoices],
    },
    {
      label: 'Xodim',
      value: filter.employeeId,
      onChange: (employeeId) => change({ employeeId }),
      options: [{ value: ALL, label: 'Barcha xodimlar' }, ...authors],
    },
  ]

  const toExportRow = (row: SupplierReturnRow): SupplierReturnExportRow => ({
    sana: formatDateDmy(row.sana),
    supplier_name: row.suppliers?.nom ?? suppliers.find(({ id }) => id === row.supplier_id)?.nom ?? '—',
    branch_name: nameOf(branchNameById, row.branch_id),
    employee_name: nameOf(employeeNameById, row.created_by),
    comment: row.sabab ?? '',
    amount: toAmount(row.miqdor),
    created_at: row.created_at,
  })
  // Safari opens the print window only right after the tap: nothing may be loaded between them.
  const print = () => printSupplierReturns(shown.map(toExportRow))

  const columns: (Column<SupplierReturnRow> | false)[] = [
    { label: 'Sana', value: (row) => formatDateDmy(row.sana) },
    showSupplierFilter && { label: 'Distribyutor', value: (row) => row.suppliers?.nom ?? '—' },
    { label: 'Summa', value: (row) => toAmount(row.miqdor), amount: true, strong: true },
    { label: 'Izoh', value: (row) => row.sabab || '—' },
    { label: 'Xodim', value: (row) => nameOf(employeeNameById, row.created_by) },
    { label: 'Filial', value: (row) => nameOf(branchNameById, row.branch_id) },
    { label: 'Kiritilgan vaqt', value: (row) => formatDateTime(row.created_at) },
  ]

  return (
    <div className="grid gap-3">
      <FilterBar
        search={filter.search}
        onSearch={(search) => change({ search })}
        placeholder="Qidirish..."
        filters={filters.filter((one) => one !== false)}
      >
        <PeriodFields from={filter.from} to={filter.to} onChange={change} />
      </FilterBar>
      <Records
        title={`${shown.length} yozuv · Jami: ${formatUz(sumMoney(shown.map(({ miqdor }) => miqdor)))} so'm`}
        end={
          <div className="flex grow flex-wrap gap-2 *:grow sm:grow-0">
            <Button size="small" variant="outline" busy={excel.isRunning} onClick={() => excel.run(shown.map(toExportRow))}>
              Excel
            </Button>
            <Button size="small" variant="outline" onClick={print}>
              PDF
            </Button>
            <Button size="small" variant="outline" onClick={print}>
              Chop etish
            </Button>
          </div>
        }
        rows={shown}
        columns={columns.filter((column) => column !== false)}
        name={(row) => `${row.suppliers?.nom ?? ''} ${formatUz(toAmount(row.miqdor))}, ${formatDateDmy(row.sana)}`}
        card={(row) => <ReturnCard row={row} showSupplier={showSupplierFilter} {...names} />}
        actions={
          isDirector
            ? (row) => [
                { label: 'Tahrirlash', icon: Pencil, onClick: () => setCorrection({ kind: 'edit', row }) },
                { label: "O'chirish", icon: Trash2, onClick: () => setCorrection({ kind: 'delete', row }) },
              ]
            : undefined
        }
        empty="Qaytarish topilmadi"
        onClear={filter === noReturnsFilter ? undefined : () => setFilter(noReturnsFilter)}
      />
      <ReturnCorrections correction={correction} onClose={() => setCorrection(undefined)} onEdit={onEdit} onDelete={onDelete} />
    </div>
  )
}

type ReturnCardProps = RecordNames & { row: SupplierReturnRow; showSupplier: boolean }

function ReturnCard({ row, showSupplier, branchNameById, employeeNameById }: ReturnCardProps) {
  const day = formatDateDmy(row.sana)
  const branch = nameOf(branchNameById, row.branch_id)
  return (
    <>
      <div className="flex flex-wrap items-baseline gap-x-3">
        <p className="min-w-0 flex-1 basis-28 font-semibold wrap-anywhere">{showSupplier ? (row.suppliers?.nom ?? '—') : day}</p>
        <Amount value={toAmount(row.miqdor)} unit="so'm" className="ml-auto font-semibold" />
      </div>
      <p className="text-ink-3 text-sm">{showSupplier ? `${day} · ${branch}` : branch}</p>
      <p className="text-ink-3 text-sm">
        Xodim: {nameOf(employeeNameById, row.created_by)} · {formatDateTime(row.created_at)}
      </p>
      {row.sabab && <p className="mt-1 text-sm wrap-anywhere">{row.sabab}</p>}
    </>
  )
}
