import { fetchAllPages } from '#/core/backend/requests'
import { sumMoney } from '#/core/money'

/** What is still owed. Below 0 more was paid than earned. */
export function netMotivationBalance(earned: number, refunded = 0, paid = 0): number {
  return sumMoney([earned, -refunded, -paid])
}

type Answer<Row> = { data: Row[] | null; error: unknown }
type OrderedRead<Row> = { range(from: number, to: number): PromiseLike<Answer<Row>> }

/** Every row of a read, which `query` makes once with its filters and no range. */
export async function fetchAllMotivationRows<Row>(query: () => PromiseLike<Answer<Row>>): Promise<{ data: Row[] }> {
  const read = query() as unknown as { order(column: 'id'): OrderedRead<Row> }
  const rows = read.order('id')
  const data = await fetchAllPages<Row>(async (from, to) => {
    const page = await rows.range(from, to)
    if (!page.error && !page.data) throw new Error('Motivatsiya ma’lumotlarini yuklab bo‘lmadi')
    return page
  })
  return { data }
}
