import { clockTime, formatYmd } from '#/core/days'
import { toLongCsv } from '#/core/files/csv'
import { saveFile } from '#/core/files/saveFile'
import { type Sheet, saveSpreadsheet } from '#/core/files/spreadsheet'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { getPharmacyName } from '#/core/session/pharmacy'
import { type SupplierType, variantName } from '../supplierDebt'
import {
  type AktSverkaOptions,
  categoryName,
  fetchSupplierTxForExport,
  loadActiveSuppliers,
  loadBranchNames,
  loadProfileNames,
  type Names,
} from './aktSverkaRows'
import {
  type AktSverkaHeaderInfo,
  aktPeriodLabel,
  categorySheet,
  type RowNames,
  type StatementAccount,
  shortId,
  statementLines,
  supplierSheet,
  toAccount,
} from './aktSverkaSheet'

export type AktSverkaExporter = { exportedByName?: string; exportedByRole?: string }

// All of them answer false when the user cancelled or the file could not be saved, which he has been told.

export async function exportSupplierAktSverkaXlsx(
  supplierId: string,
  options: AktSverkaOptions,
  exporter: AktSverkaExporter,
): Promise<boolean> {
  const { account, names } = await readAccount(supplierId, options)
  const { nom, telefon, supplier_type } = account.supplier
  const variant = supplier_type === 'expense_based' ? '2-Variant (Xarajatli)' : '1-Variant (Qarzli)'
  const sheet = supplierSheet(account, names, {
    title: `Distribyutor: ${nom}`,
    subtitle: [nom, telefon, variant].filter(Boolean).join(' • '),
    ...describe(options, names.branches, exporter, [account]),
  })
  return save(sheet, nom)
}

export async function exportCategoryAktSverkaXlsx(
  type: SupplierType,
  options: AktSverkaOptions,
  exporter: AktSverkaExporter,
): Promise<boolean> {
  const { branchId } = options
  const [active, branches] = await Promise.all([loadActiveSuppliers(), loadBranchNames()])
  const suppliers = active.filter(
    ({ supplier_type, branch_id }) => supplier_type === type && (!branchId || !branch_id || branch_id === branchId),
  )
  const rows = await fetchSupplierTxForExport(
    suppliers.map(({ id }) => id),
    options,
  )
  const staff = await loadProfileNames(rows.map(({ created_by }) => created_by))
  const rowsBySupplier = groupBy(rows, (row) => row.supplier_id)
  const accounts = suppliers
    .map((supplier) => toAccount(supplier, rowsBySupplier.get(supplier.id) ?? [], options.from))
    .filter((account) => isWanted(account, options))
    .sort((one, other) => one.supplier.nom.localeCompare(other.supplier.nom))

  const name = variantName(type)
  const sheet = categorySheet(
    name,
    accounts,
    { staff, branches },
    {
      title: `Kategoriya: ${categoryName(type)}`,
      subtitle: `${accounts.length} ta distribyutor`,
      ...describe(options, branches, exporter, accounts),
    },
  )
  return save(sheet, name)
}

const CSV_HEADERS = ['Sana', 'Soat', 'Faktura', 'Harakat', 'Izoh', 'Debit', 'Kredit', 'Balans', 'Bajaruvchi', "To'lov manbasi", 'Record ID']

export async function exportSupplierAktSverkaCsv(supplierId: string, options: AktSverkaOptions): Promise<boolean> {
  const { account, names } = await readAccount(supplierId, options)
  return saveFile({
    filename: fileName(account.supplier.nom, 'csv'),
    data: await toLongCsv(csvRows(account, names)),
    mimeType: 'text/csv;charset=utf-8;',
  })
}

function* csvRows(account: StatementAccount, names: RowNames): Generator<(string | number)[]> {
  yield CSV_HEADERS
  yield ['—', '', '', "Boshlang'ich qoldiq", '', '', '', account.initial, '', '', '']
  for (const { row, time, isDelivery, balance, author = '', source = '' } of statementLines(account, names)) {
    const kind = isDelivery ? 'Tovar kelishi' : "To'lov"
    const sums = isDelivery ? [row.miqdor, ''] : ['', row.miqdor]
    yield [row.sana, time, row.invoice_number ?? '', kind, row.sabab ?? '', ...sums, balance, author, source, shortId(row.id)]
  }
}

async function readAccount(supplierId: string, options: AktSverkaOptions): Promise<{ account: StatementAccount; names: RowNames }> {
  const [[supplier], branches] = await Promise.all([loadActiveSuppliers([supplierId]), loadBranchNames()])
  if (!supplier) throw new Error('Distribyutor topilmadi')
  const rows = await fetchSupplierTxForExport([supplierId], options)
  const staff = await loadProfileNames(rows.map(({ created_by }) => created_by))
  return { account: toAccount(supplier, rows, options.from), names: { staff, branches } }
}

const isWanted = ({ balance }: StatementAccount, { onlyDebtors, includeClosed }: AktSverkaOptions) =>
  !(onlyDebtors && balance <= 0) && !(includeClosed === false && balance === 0)

function describe(
  { from, to, branchId }: AktSverkaOptions,
  branches: Names,
  { exportedByName, exportedByRole }: AktSverkaExporter,
  accounts: readonly StatementAccount[],
): Omit<AktSverkaHeaderInfo, 'title' | 'subtitle'> {
  return {
    dateRange: aktPeriodLabel(from, to),
    branch: branchId ? (branches.get(branchId) ?? '—') : 'Barcha filiallar',
    totalDebit: sumMoney(accounts.map(({ debit }) => debit)),
    totalCredit: sumMoney(accounts.map(({ credit }) => credit)),
    currentBalance: sumMoney(accounts.map(({ balance }) => balance)),
    exportedBy: exportedByName ? exportedByName + (exportedByRole ? ` (${exportedByRole})` : '') : '—',
  }
}

const save = (sheet: Sheet, name: string) => saveSpreadsheet(fileName(name, 'xlsx'), [sheet], { creator: getPharmacyName() })

const fileSafeName = (name: string) => name.replace(/[^\w\p{Script=Cyrillic}-]+/gu, '_').slice(0, 40)

/** "20261231_0905" by the clock of the device. */
function exportStamp(now = new Date()): string {
  return `${formatYmd(now).replaceAll('-', '')}_${clockTime(now).replace(':', '')}`
}

const fileName = (name: string, ending: string) => `Akt-Sverka_${fileSafeName(name)}_${exportStamp()}.${ending}`
