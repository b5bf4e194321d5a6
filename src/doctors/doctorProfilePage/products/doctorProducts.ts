import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { changesOf, correctRow } from '#/core/backend/correctRow'
import { NOT_ALLOWED } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import type { Attempt } from '#/core/backend/storeOnce'
import { type DayKey, isValidIsoDate } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { toAmount } from '#/core/money'
import { withoutSigns } from '#/core/textSearch'
import { uuid } from '#/core/uuid'
import { storeNew } from '../../entry/storeNew'
import type { DoctorProduct } from '../profileQuery'

/** Names are the same whatever their letters' case and apostrophes. */
export const nameKey = (name: string): string => withoutSigns(name).trim().toLowerCase()

// What other doctors have -------------------------------------------------------------------------------------------------

type KnownRow = Pick<DoctorProduct, 'product_name' | 'bonus_per_unit' | 'target_quantity'> & { doctor_id: string }
export type Suggestion = {
  product_name: string
  bonus_per_unit: number
  target_quantity: number
  usage_count: number
  source: 'own' | 'other'
}

const MOST_SUGGESTIONS = 12
const ROWS_READ = 2000
/** As many as a backend answers at once. */
const PAGE_ROWS = 1000

/** The products that most doctors have and this one lacks, and the latest bonus of every name. `rows`: the newest first. */
export function suggestProducts(rows: readonly KnownRow[], doctorId: string, existing: ReadonlySet<string>) {
  const named = rows.filter(({ product_name }) => product_name.trim() !== '')
  const byName = groupBy(named, ({ product_name }) => nameKey(product_name))
  const all = [...byName.values()].flatMap(([newest, ...older]): Suggestion[] =>
    newest
      ? [
          {
            product_name: newest.product_name.trim(),
            bonus_per_unit: toAmount(newest.bonus_per_unit),
            target_quantity: toAmount(newest.target_quantity),
            usage_count: older.length + 1,
            source: newest.doctor_id === doctorId ? 'own' : 'other',
          },
        ]
      : [],
  )
  return {
    suggestions: all
      .filter(({ product_name }) => !existing.has(nameKey(product_name)))
      .sort((a, b) => b.usage_count - a.usage_count)
      .slice(0, MOST_SUGGESTIONS),
    knownBonuses: new Map(all.map(({ product_name, bonus_per_unit }) => [nameKey(product_name), bonus_per_unit])),
  }
}

async function readProductNames(doctorId: string) {
  const products = backendClient.from('doctor_products').select('id, product_name').eq('doctor_id', doctorId)
  return (await withTimeout(products.throwOnError())).data
}

/** The names that the doctor has. Without them nothing can be added: a name must not come twice. */
export const existingNamesQuery = (doctorId: string) =>
  queryOptions({
    queryKey: ['doctorProductNames', doctorId],
    queryFn: async () => (await readProductNames(doctorId)).map(({ product_name }) => nameKey(product_name)),
    staleTime: 0,
    gcTime: 0,
  })

/** The newest products of all doctors. */
export const knownProductsQuery = queryOptions({
  queryKey: ['doctorProductSuggestions'],
  queryFn: async (): Promise<KnownRow[]> => {
    const readPage = (from: number) => {
      const rows = backendClient
        .from('doctor_products')
        .select('product_name, bonus_per_unit, target_quantity, doctor_id, updated_at')
        .order('updated_at', { ascending: false })
        .order('id')
      return rows.range(from, from + PAGE_ROWS - 1).throwOnError()
    }
    const pages = await Promise.all(Array.from({ length: ROWS_READ / PAGE_ROWS }, (_, page) => readPage(page * PAGE_ROWS)))
    return pages.flatMap(({ data }) => data)
  },
  staleTime: 0,
  gcTime: 0,
})

// The list that is typed --------------------------------------------------------------------------------------------------

export type ProductRow = { key: string; product_name: string; bonus_per_unit: string; target_quantity: string }

export const newProductRow = (): ProductRow => ({ key: uuid(), product_name: '', bonus_per_unit: '', target_quantity: '1' })

export const namedRows = (rows: readonly ProductRow[]): ProductRow[] =>
  rows.map((row) => ({ ...row, product_name: row.product_name.trim() })).filter(({ product_name }) => product_name !== '')

/** The suggestions that the list does not have yet. */
export function offered(suggestions: readonly Suggestion[], rows: readonly ProductRow[]): Suggestion[] {
  const typed = new Set(rows.map(({ product_name }) => nameKey(product_name)))
  return suggestions.filter(({ product_name }) => !typed.has(nameKey(product_name)))
}

/** A lone row without a name makes way. */
export function withSuggestions(rows: readonly ProductRow[], suggestions: readonly Suggestion[]): ProductRow[] {
  const kept = rows.length === 1 && namedRows(rows).length === 0 ? [] : rows
  const added = suggestions.map(({ product_name, bonus_per_unit, target_quantity }) => ({
    key: uuid(),
    product_name,
    bonus_per_unit: String(bonus_per_unit),
    target_quantity: String(target_quantity),
  }))
  return [...kept, ...added]
}

/** The bonus that is known for a name that was just typed, unless another one stands there already. */
export function knownBonusFor({ product_name, bonus_per_unit }: ProductRow, known: ReadonlyMap<string, number>): number | undefined {
  const isOpen = bonus_per_unit === '' || bonus_per_unit === '0'
  return product_name.trim() && isOpen ? known.get(nameKey(product_name)) : undefined
}

/** The first mistake of a list, or ''. */
export function checkProductList(rows: readonly ProductRow[], day: string, existing: readonly string[]): string {
  const named = namedRows(rows)
  if (named.length === 0) return 'Kamida bitta mahsulot kiriting'
  if (!isValidIsoDate(day)) return 'Tayinlash sanasi kiritilishi shart'
  for (const { product_name, bonus_per_unit, target_quantity } of named) {
    if (!(Number(bonus_per_unit) > 0)) return `"${product_name}" — bonus 0 dan katta bo'lishi kerak`
    if (!(Number(target_quantity) > 0)) return `"${product_name}" — soni 0 dan katta bo'lishi kerak`
  }
  const keys = named.map(({ product_name }) => nameKey(product_name))
  const repeated = named.find((_, position) => keys.indexOf(keys[position] ?? '') < position)
  if (repeated) return `Takror: "${repeated.product_name}"`
  const known = named.filter(({ product_name }) => existing.includes(nameKey(product_name)))
  return known.length > 0 ? `Allaqachon mavjud: ${known.map(({ product_name }) => product_name).join(', ')}` : ''
}

// Writes ------------------------------------------------------------------------------------------------------------------

export type ProductEntry = { product_name: string; bonus_per_unit: string; target_quantity: string; day: DayKey | '' }

const toProduct = (doctorId: string, { product_name, bonus_per_unit, target_quantity, day }: ProductEntry) => ({
  doctor_id: doctorId,
  product_id: null,
  product_name: product_name.trim(),
  bonus_per_unit: Number(bonus_per_unit),
  target_quantity: Number(target_quantity),
  is_active: true,
  transaction_date: day,
})

/** All or none. The first row carries the id of the attempt. */
export async function saveBulkDoctorProducts(doctorId: string, rows: readonly ProductRow[], day: DayKey, attempt: Attempt): Promise<void> {
  const products = namedRows(rows).map((row, position) => ({
    id: position === 0 ? attempt.id : uuid(),
    ...toProduct(doctorId, { ...row, day }),
  }))
  const find = async () => (await backendClient.from('doctor_products').select('id').eq('id', attempt.id).maybeSingle().throwOnError()).data
  await storeNew(backendClient.from('doctor_products').insert(products).throwOnError(), find, attempt)
}

/** The first mistake of a corrected product, or ''. */
export function checkProduct({ product_name, bonus_per_unit, target_quantity, day }: ProductEntry): string {
  if (!product_name.trim()) return 'Mahsulot nomini kiriting'
  if (!(Number(bonus_per_unit) > 0)) return "Bonus 0 dan katta bo'lishi kerak"
  if (!(Number(target_quantity) > 0)) return "Soni 0 dan katta bo'lishi kerak"
  return isValidIsoDate(day) ? '' : 'Sana kiritilishi shart'
}

export async function updateDoctorProduct(seen: DoctorProduct, doctorId: string, entry: ProductEntry): Promise<void> {
  const others = (await readProductNames(doctorId)).filter((product) => product.id !== seen.id)
  if (others.some(({ product_name }) => nameKey(product_name) === nameKey(entry.product_name)))
    throw new Error('Bu mahsulot allaqachon ushbu shifokorga tayinlangan')
  await correctRow('doctor_products', { id: seen.id }, seen, changesOf(toProduct(doctorId, entry), seen))
}

/** For good. What has been paid for the product stays. */
export async function deleteDoctorProduct(id: string, isRepeated: boolean): Promise<void> {
  const { data } = await withTimeout(backendClient.from('doctor_products').delete().eq('id', id).select('id').throwOnError())
  if (data.length === 0 && !isRepeated) throw new Error(NOT_ALLOWED)
}
