import type { DateRange, DayKey } from '#/core/days'
import { isListedExpense } from '#/finance/financeCategories'
import type { Transaction } from '../database.ts'

export type Branch = { id: string; nom: string; isOpen: boolean }

/** What the answers read, all with the director's own rights. */
export type Pharmacy = {
  today: DayKey
  /** By name, the closed ones too: they have figures of the past. */
  branches: readonly Branch[]
  /** What the business has spent money on. */
  expenseTypes: readonly string[]
  /** The id of the one of whom the question speaks, if that is known. Others may have the name, too. */
  meant?: string
  rows<Row>(sql: string, params?: unknown[]): Promise<Row[]>
}

/** The word for all types under which wages are stored. */
export const WAGES = 'Oylik'

export async function openPharmacy(tx: Transaction): Promise<Pharmacy> {
  const rows = async <Row>(sql: string, params: unknown[] = []) => (await tx.query<Row>(sql, params)).rows
  const [day] = await rows<{ today: DayKey }>('select app_today()::text as today')
  const branches = await rows<Branch>(
    `select id, nom, is_active and archived_at is null as "isOpen" from branches order by nom, created_at`,
  )
  // The longest first: "Doctor Bonus" is no "Bonus".
  const types = await rows<{ turi: string }>(
    'select turi from expenses where turi is not null group by turi order by length(turi) desc, turi',
  )
  const expenseTypes = [WAGES, ...types.map(({ turi }) => turi).filter(isListedExpense)]
  return { today: day?.today ?? '', branches, expenseTypes, rows }
}

/** Days and branch of a question. Without a branch it asks for all of them. */
export type Scope = { days: DateRange; branch?: Branch }

/** The rows of a table with a day and a branch that belong to the question. The table's name is never part of what somebody sent. */
export function rowsOf<Row>({ rows }: Pharmacy, table: string, columns: string, { days, branch }: Scope): Promise<Row[]> {
  return rows<Row>(
    `select branch_id, sana::text, ${columns} from ${table}
     where not is_deleted and sana between $1 and $2 and ($3::uuid is null or branch_id = $3)`,
    [days.from, days.to, branch?.id ?? null],
  )
}
