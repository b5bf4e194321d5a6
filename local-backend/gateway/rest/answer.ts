import type { Transaction } from '../../database.ts'
import { GatewayError } from '../errors.ts'
import type { Call } from './call.ts'
import type { Table } from './catalogue.ts'
import type { Query } from './parse.ts'
import { type Context, selectSql } from './select.ts'

type Counted = { status: number; body?: string; rows: number; total?: number; offset?: number }

/** `0-9/57`: which rows these are, of how many. A star stands for what was not asked or is not there. */
function contentRange({ rows, total, offset = 0 }: Counted): string {
  return `${rows > 0 ? `${offset}-${offset + rows - 1}` : '*'}/${total ?? '*'}`
}

export function respond(answer: Counted): Response {
  const headers = new Headers({ 'content-range': contentRange(answer) })
  if (answer.body !== undefined) headers.set('content-type', 'application/json; charset=utf-8')
  return new Response(answer.body, { status: answer.status, headers })
}

/** Rows as they are read: `from` a table, or from what a part before the query (`before`) wrote or called. */
export type Rows = { table: Table; from: string; before?: string; query: Query }

/** Bytes of an answer. A thousand signed payments have half as many; ten times as many would end the whole process. */
const longestAnswer = 50_000_000

type Found = { rows: number; total: number; list: string | null }

/** Runs one statement whose rows are the answer, as a list or as the single object that was asked for. */
export async function answerRows(
  tx: Transaction,
  context: Context,
  call: Call,
  { table, from, before = '', query }: Rows,
): Promise<Counted> {
  const { statement } = context
  const row = statement.alias()
  const selected = selectSql(context, { table, alias: statement.alias() }, from, query)
  const isSilent = call.method === 'HEAD' || call.prefer.return === 'minimal'
  const isPage = query.limit !== undefined || query.offset !== undefined
  const list = isSilent ? `''` : `coalesce(json_agg(${row}), '[]')::text`
  const total = call.prefer.count && isPage ? `(${selected.count})::int` : 'count(*)::int'
  const sql = `${before} select rows, total, case when octet_length(list) <= ${longestAnswer} then list end as list
    from (select count(*)::int as rows, ${total} as total, ${list} as list from (${selected.rows}) ${row}) answer`
  const [{ rows, total: all, list: body } = { rows: 0, total: 0, list: '[]' }] = (await statement.run<Found>(tx, sql)).rows
  if (body === null) throw new GatewayError(400, 'PGRST100', 'The answer would be too long: ask for fewer rows at a time')
  if (call.single && rows !== 1) {
    throw new GatewayError(406, 'PGRST116', 'JSON object requested, multiple (or no) rows returned', {
      details: `The result contains ${rows} rows`,
    })
  }
  return {
    status: 200,
    body: isSilent ? undefined : call.single ? body.slice(1, -1) : body,
    rows,
    total: call.prefer.count ? all : undefined,
    offset: Number(query.offset ?? 0),
  }
}
