import { queryOptions } from '@tanstack/react-query'
import { writeAudit } from '#/core/auditActions'
import { backendClient } from '#/core/backend/client'
import { changesOf, correctRow } from '#/core/backend/correctRow'
import type { Database } from '#/core/backend/database'
import { NOT_ALLOWED, toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { compareWith, type Earlier, storeOnce } from '#/core/backend/storeOnce'
import { sumMoney, toAmount } from '#/core/money'
import { queryClient } from '#/core/query/queryClient'

type InventoryTable = Database['public']['Tables']['inventory']
export type InventoryItem = InventoryTable['Row']

// The list -----------------------------------------------------------------------------------------------------------------

export const INVENTORY_PAGE_SIZE = 20

/** `page` counts from 0. */
export type InventoryView = { page: number; showDeleted: boolean }

/** A page of the products, the newest first. */
export const inventoryQuery = (view: InventoryView) =>
  queryOptions({
    queryKey: ['inventory', view],
    queryFn: async () => {
      const all = backendClient.from('inventory').select('*')
      const rows = view.showDeleted ? all : all.eq('is_deleted', false)
      const first = view.page * INVENTORY_PAGE_SIZE
      // Those of one moment keep their places too, or one would stand on two pages.
      const page = rows
        .order('created_at', { ascending: false })
        .order('id')
        .range(first, first + INVENTORY_PAGE_SIZE - 1)
      return (await page.throwOnError()).data
    },
  })

// What is typed ------------------------------------------------------------------------------------------------------------

export type ProductForm = { name: string; quantity: string; price: string }

export const emptyProduct: ProductForm = { name: '', quantity: '', price: '' }

export const productTotal = ({ quantity, price }: ProductForm): number => sumMoney([toAmount(quantity) * toAmount(price)])

/** The first mistake, or ''. */
export function checkProduct({ name, quantity, price }: ProductForm): string {
  if (!name.trim()) return 'Mahsulot nomi kiritilishi shart'
  if (toAmount(quantity) <= 0) return "Miqdor musbat bo'lishi kerak"
  return toAmount(price) <= 0 ? "Narx musbat bo'lishi kerak" : ''
}

const toColumns = (form: ProductForm) => ({
  product_name: form.name.trim(),
  quantity: toAmount(form.quantity),
  price: toAmount(form.price),
  total: productTotal(form),
})

// Changes, each noted in the journal ---------------------------------------------------------------------------------------

type Outcome<Answer = unknown> = { ok: true; answer: Answer } | { ok: false; error: string }

const table_name = 'inventory'

async function change<Answer>(work: () => Promise<Answer>): Promise<Outcome<Answer>> {
  try {
    const answer = await work()
    void queryClient.invalidateQueries({ queryKey: ['inventory'] })
    return { ok: true, answer }
  } catch (error) {
    return { ok: false, error: `Xatolik: ${toFriendlyError(error)}` }
  }
}

type NewProduct = ProductForm & Pick<InventoryItem, 'created_by' | 'branch_id'>

/**
 * `id` and `isRepeated` come from `useSaveOnce`: a product whose answer got lost is not written twice. With `earlier`, it had arrived, and
 * `product` says what stands.
 */
export async function addInventoryItem({ created_by, branch_id, ...form }: NewProduct, id: string, isRepeated: boolean) {
  const typed = toColumns(form)
  return change(async () => {
    const insert = async () => {
      await backendClient
        .from('inventory')
        .insert({ ...typed, id, created_by, branch_id })
        .throwOnError()
      return { product: typed }
    }
    const find = async () => {
      const product = await findItem(id)
      return product && { product, earlier: compareWith(typed, product) }
    }
    const added: { product: typeof typed; earlier?: Earlier } = await storeOnce(insert(), find, isRepeated)
    await writeAudit({ action: 'INSERT', table_name, details: added.product })
    return added
  })
}

async function findItem(id: string) {
  const items = backendClient.from('inventory').select('product_name, quantity, price, total')
  return (await items.eq('id', id).maybeSingle().throwOnError()).data
}

const stamped = <Changes>(changes: Changes) => ({ ...changes, updated_at: new Date().toISOString() })

async function update(id: string, changes: InventoryTable['Update']): Promise<void> {
  const { data } = await withTimeout(backendClient.from('inventory').update(changes).eq('id', id).select('id').throwOnError())
  if (data.length === 0) throw new Error(NOT_ALLOWED)
}

const valuesOf = ({ product_name, quantity, price, total }: InventoryItem) => ({ product_name, quantity, price, total })

export function saveInventoryEdit(item: InventoryItem, form: ProductForm, reason: string): Promise<Outcome> {
  return change(async () => {
    const seen = valuesOf(item)
    const new_data = stamped(changesOf(toColumns(form), seen, ['quantity', 'price', 'total']))
    await correctRow('inventory', { id: item.id }, seen, new_data)
    const details = { reason: reason.trim(), old_data: seen, new_data }
    await writeAudit({ action: 'UPDATE', table_name, record_id: item.id, details })
  })
}

export function softDeleteInventoryItem(item: InventoryItem, reason: string): Promise<Outcome> {
  return change(async () => {
    await update(item.id, stamped({ is_deleted: true }))
    const details = { reason: reason.trim(), deleted_record: valuesOf(item) }
    await writeAudit({ action: 'SOFT_DELETE', table_name, record_id: item.id, details })
  })
}

export function restoreInventoryItem({ id, product_name }: InventoryItem): Promise<Outcome> {
  return change(async () => {
    await update(id, stamped({ is_deleted: false }))
    await writeAudit({ action: 'RESTORE', table_name, record_id: id, details: { product_name } })
  })
}
