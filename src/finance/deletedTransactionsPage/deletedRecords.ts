import { queryOptions } from '@tanstack/react-query'
import type { SoftDeleted } from '#/core/auditActions'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { fetchAllPages } from '#/core/backend/requests'
import { isRecord } from '#/core/isRecord'
import { toAmount } from '#/core/money'
import type { NamesById } from '#/core/query/referenceData'
import { tashkentDate } from '#/core/tashkent'
import { searchFor } from '#/core/textSearch'
import type { Tone } from '#/core/ui/Badge'
import { type SaleValues, saleTotal } from '#/sales/saleFields'
import { fetchSuppliers } from '../periodRows'

export const MOST_DELETIONS = 500

type TableLabel = { label: string; tone: Tone }

/** In the order in which the page offers them. Records of other tables show the table's own name. */
export const DELETED_TABLE_LABELS: Readonly<Record<SoftDeleted, TableLabel> & Record<string, TableLabel>> = {
  expenses: { label: 'Xarajat', tone: 'warning' },
  supplier_transactions: { label: 'Distribyutor tranzaksiyasi', tone: 'primary' },
  branch_asset_logs: { label: 'Filial qoldig‘i', tone: 'violet' },
  doctor_bonus_payments: { label: 'Shifokor bonusi', tone: 'success' },
  doctor_bonus_commitments: { label: 'Shifokorga tayinlangan bonus', tone: 'neutral' },
  sales: { label: 'Savdo', tone: 'neutral' },
  customer_returns: { label: 'Qaytarib olingan tovar', tone: 'neutral' },
  salary_payments: { label: "Oylik to'lovi", tone: 'neutral' },
  inventory: { label: 'Tovar kirim', tone: 'neutral' },
  employee_loans: { label: 'Xodim qarzi', tone: 'neutral' },
  employee_debt_payments: { label: "Xodim qarzi to'lovi", tone: 'neutral' },
  motivation_payouts: { label: "Motiv to'lovi", tone: 'neutral' },
  srog_sales: { label: 'Muddati yaqin tovar sotuvi', tone: 'neutral' },
}

export function describeTable(table: string): TableLabel {
  const known = Object.hasOwn(DELETED_TABLE_LABELS, table) ? DELETED_TABLE_LABELS[table] : undefined
  return known ?? { label: table, tone: 'neutral' }
}

type AuditEntry = Pick<
  Database['public']['Tables']['audit_log']['Row'],
  'id' | 'user_id' | 'table_name' | 'old_data' | 'details' | 'reason' | 'created_at'
>

/** The newest deletions. */
export const deletedRecordsQuery = queryOptions({
  queryKey: ['deleted-records'],
  queryFn: async (): Promise<AuditEntry[]> => {
    const deletions = backendClient
      .from('audit_log')
      .select('id, user_id, table_name, old_data, details, reason, created_at')
      .eq('action', 'SOFT_DELETE')
    const newest = deletions.order('created_at', { ascending: false }).order('id').limit(MOST_DELETIONS)
    return (await newest.throwOnError()).data
  },
  staleTime: 0, // who has just deleted something looks for it here
})

/** The names of distributors and doctors, also of the archived ones. */
export const partnerNamesQuery = queryOptions({
  queryKey: ['partner-names'],
  queryFn: async (): Promise<NamesById> => {
    const readDoctors = (first: number, last: number) => backendClient.from('doctors').select('id, ism').order('id').range(first, last)
    const [suppliers, doctors] = await Promise.all([fetchSuppliers(), fetchAllPages(readDoctors)])
    return new Map([...suppliers.map(({ id, nom }) => [id, nom] as const), ...doctors.map(({ id, ism }) => [id, ism] as const)])
  },
})

/** Whose record it was, where its own text does not say so. */
const WHOSE: Readonly<Record<string, string>> = {
  supplier_transactions: 'supplier_id',
  branch_asset_logs: 'branch_id',
  doctor_bonus_payments: 'doctor_id',
  doctor_bonus_commitments: 'doctor_id',
  sales: 'branch_id',
  customer_returns: 'branch_id',
  salary_payments: 'user_id',
  employee_loans: 'user_id',
  employee_debt_payments: 'user_id',
  motivation_payouts: 'employee_id',
  srog_sales: 'user_id',
}

export type DeletedRecord = ReturnType<typeof readDeletion>

/** `names` are those of people, branches, distributors and doctors. */
export function readDeletion({ old_data, details, ...entry }: AuditEntry, names: NamesById) {
  // Of a deleted product the device tells: it writes what it knows into the details.
  const told = isRecord(details) ? details : {}
  const record = [old_data as unknown, told.deleted_record].find(isRecord) ?? {}
  const text = (...fields: string[]) =>
    fields.map((field) => record[field]).find((value): value is string => typeof value === 'string' && value !== '')
  const enteredAt = text('created_at')
  const whose = names.get(String(record[WHOSE[entry.table_name] ?? '']))
  return {
    ...entry,
    reason: entry.reason ?? (typeof told.reason === 'string' ? told.reason : null),
    deletedBy: entry.user_id ? names.get(entry.user_id) || "Noma'lum" : 'Tizim',
    amount:
      entry.table_name === 'sales'
        ? saleTotal(record as SaleValues)
        : toAmount(record.miqdor ?? record.amount ?? record.paid_amount ?? record.summa ?? record.total),
    description: [whose, text('sabab', 'izoh', 'note', 'product_name', 'turi')].filter(Boolean).join(' · ') || '—',
    /** The day of the record itself. */
    sana: text('sana', 'transaction_date', 'payment_date') ?? (enteredAt && tashkentDate(enteredAt)),
  }
}

export function findDeleted(records: readonly DeletedRecord[], table: string, search: string): DeletedRecord[] {
  const isFound = searchFor(search)
  return records.filter(
    ({ table_name, reason, deletedBy, description, amount }) =>
      (table === 'all' || table === table_name) && isFound(reason, deletedBy, description, amount),
  )
}
