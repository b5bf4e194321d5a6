import type { SupabaseClient } from '@supabase/supabase-js'
import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { formatDateDmy } from '#/core/days'
import { toAmount } from '#/core/money'
import { queryKeys } from '#/core/query/queryKeys'
import { tashkentDate } from '#/core/tashkent'
import type { RegisterColumn } from '#/sales/saleFields'
import type { BranchBalanceLog } from '../branchBalance'
import { formatAssetSom } from '../useBranchBalances'

const SOURCES = [
  { column: 'supplier_tx_id', table: 'supplier_transactions', title: 'Distribyutor tranzaksiyasi' },
  { column: 'expense_id', table: 'expenses', title: 'Xarajat' },
  { column: 'sale_id', table: 'sales', title: 'Savdo' },
  { column: 'loan_id', table: 'employee_loans', title: 'Xodim qarzi' },
] as const

export type BalanceSource = { table: (typeof SOURCES)[number]['table']; title: string; id: string }

/** The record that changed the reserve; undefined when none is named. */
export function balanceLogSource(row: BranchBalanceLog): BalanceSource | undefined {
  for (const { column, table, title } of SOURCES) {
    const id = row[column]
    if (id) return { table, title, id }
  }
}

type SourceRecord = Record<string, unknown>
type FoundSource = { record: SourceRecord; employee?: string; supplier?: string }

async function readName(table: string, column: string, key: string, id: unknown): Promise<string | undefined> {
  if (typeof id !== 'string') return undefined
  const { data } = await (backendClient as SupabaseClient).from(table).select(column).eq(key, id).maybeSingle().throwOnError()
  return (data as unknown as Record<string, string> | null)?.[column]
}

/** `ownBranchId` is that of a manager, who sees records of his branch alone. */
export const balanceSourceQuery = (userId: string, branchId: string, { table, id }: BalanceSource, ownBranchId: string | null) =>
  queryOptions({
    queryKey: queryKeys.assetDetails(userId, { view: 'source', branch: branchId, table, id }),
    queryFn: async (): Promise<FoundSource | null> => {
      const found = (backendClient as SupabaseClient).from(table).select('*').eq('id', id)
      const { data } = await (ownBranchId === null ? found : found.eq('branch_id', ownBranchId)).maybeSingle().throwOnError()
      if (!data) return null
      const record = data as SourceRecord
      const [employee, supplier] = await Promise.all([
        readName('profiles', 'ism', 'user_id', record.user_id),
        readName('suppliers', 'nom', 'id', record.supplier_id),
      ])
      return { record, employee, supplier }
    },
    staleTime: 0,
  })

const TRANSACTION_KINDS: Record<string, string> = {
  qarz: 'Tovar kelishi',
  tolov: 'To‘lov',
  qaytarish: 'Qaytarish',
  initial: 'Boshlang‘ich qarz',
}

const CHANNELS: Record<RegisterColumn, string> = { naxt: 'Naqd', humo: 'Humo', uzkard: 'Uzcard', click: 'Click' }

/** What is shown of the record, label by label. */
export function sourcePairs(table: BalanceSource['table'], { record, employee, supplier }: FoundSource): [label: string, value: string][] {
  const money = (label: string, column: string): [string, string] => [label, formatAssetSom(toAmount(record[column]))]
  const text = (value: unknown) => (typeof value === 'string' && value ? value : '—')
  const day =
    typeof record.sana === 'string' ? record.sana.slice(0, 10) : typeof record.created_at === 'string' && tashkentDate(record.created_at)
  const pairs: [string, string][] = [['Sana', day ? formatDateDmy(day) : '—']]
  if (supplier) pairs.push(['Distribyutor', supplier])
  if (employee) pairs.push(['Xodim', employee])
  if (table === 'sales') pairs.push(...Object.entries(CHANNELS).map(([column, label]) => money(label, column)))
  else pairs.push(money('Summa', 'miqdor'))
  if (table === 'employee_loans') pairs.push(money('Qolgan qarz', 'qoldiq'))
  if (table === 'supplier_transactions') pairs.push(['Tranzaksiya turi', TRANSACTION_KINDS[String(record.tur)] ?? text(record.tur)])
  if (table === 'expenses') pairs.push(['Xarajat turi', text(record.turi)])
  const note = record.sabab || record.note || record.izoh
  if (note) pairs.push(['Izoh', String(note)])
  return pairs
}
