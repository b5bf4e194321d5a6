import type { Transaction } from '../../database.ts'
import { GatewayError } from '../errors.ts'
import { answerRows, respond } from './answer.ts'
import { type Call, isRecord, parseBody } from './call.ts'
import type { Column, Table } from './catalogue.ts'
import { parseNames, parseQuery, type Query } from './parse.ts'
import { allColumns, type Context, findColumn, whereSql } from './select.ts'
import { quoted } from './statement.ts'

type Change = { sql: string; alias: string }

function sentColumns(table: Table, call: Call, rows: Record<string, unknown>[]): Column[] {
  const asked = call.params.get('columns')
  const names = asked ? parseNames('columns', asked) : rows.flatMap((row) => Object.keys(row))
  return [...new Set(names)].map((name) => {
    const column = table.columns.get(name)
    if (!column) throw new GatewayError(400, 'PGRST204', `Could not find the '${name}' column of '${table.name}' in the schema cache`)
    return column
  })
}

const list = (columns: Column[]) => columns.map(({ name }) => quoted(name)).join(', ')

/** What happens to a row that is there already: nothing, or it takes the columns that were sent. */
function conflictSql(table: Table, call: Call, columns: Column[]): string {
  const { resolution } = call.prefer
  if (!resolution) return ''
  const asked = call.params.get('on_conflict')
  const target = (asked ? parseNames('on_conflict', asked) : table.primaryKey).map((name) => findColumn(table, name))
  const changes = columns.map(({ name }) => `${quoted(name)} = excluded.${quoted(name)}`).join(', ')
  return ` on conflict (${list(target)}) do ${resolution === 'merge-duplicates' && changes ? `update set ${changes}` : 'nothing'}`
}

function insertSql(context: Context, table: Table, call: Call): Change {
  const sent = parseBody(call.body)
  const rows = Array.isArray(sent) ? sent : [sent]
  if (!rows.every(isRecord)) throw new GatewayError(400, 'PGRST102', 'Rows are sent as objects')
  const columns = sentColumns(table, call, rows)
  const [alias, object, row] = [context.statement.alias(), context.statement.alias(), context.statement.alias()]
  const json = context.statement.value(Array.isArray(sent) ? call.body : `[${call.body}]`, 'jsonb')
  const values = columns.map((column) => {
    const value = `${row}.${quoted(column.name)}`
    if (call.prefer.missing !== 'default' || column.default === null) return value
    return `case when ${object}.value ? '${column.name.replaceAll("'", "''")}' then ${value} else ${column.default} end`
  })
  const target = `public.${quoted(table.name)}`
  const sql = `insert into ${target} as ${alias} ${columns.length > 0 ? `(${list(columns)})` : ''}
    select ${values.join(', ')} from jsonb_array_elements(${json}) ${object}, jsonb_populate_record(null::${target}, ${object}.value) ${row}
    ${conflictSql(table, call, columns)}`
  return { sql, alias }
}

/** Which rows to change or delete. Every row of a table is never meant: it is what a forgotten filter asks for. */
function filterSql(context: Context, table: Table, alias: string, call: Call, query: Query): string {
  const where = whereSql(context, { table, alias }, query.where)
  if (!where) throw new GatewayError(400, '21000', `${call.method === 'DELETE' ? 'DELETE' : 'UPDATE'} requires a filter`)
  const narrowsElsewhere = query.items.some((item) => item.kind === 'embed' && (item.inner || item.query.where.length > 0))
  if (query.limit || query.offset || narrowsElsewhere)
    throw new GatewayError(400, 'PGRST100', 'Only conditions on the columns of the table itself choose the rows to change')
  return where
}

function updateSql(context: Context, table: Table, call: Call, query: Query): Change {
  const sent = parseBody(call.body)
  if (!isRecord(sent)) throw new GatewayError(400, 'PGRST102', 'The changes are sent as one object')
  const columns = sentColumns(table, call, [sent])
  if (columns.length === 0) throw new GatewayError(400, 'PGRST102', 'No column to change')
  const [alias, row] = [context.statement.alias(), context.statement.alias()]
  const target = `public.${quoted(table.name)}`
  const changes = columns.map(({ name }) => `${quoted(name)} = ${row}.${quoted(name)}`).join(', ')
  const json = context.statement.value(call.body, 'jsonb')
  const where = filterSql(context, table, alias, call, query)
  return { sql: `update ${target} ${alias} set ${changes} from jsonb_populate_record(null::${target}, ${json}) ${row}${where}`, alias }
}

function deleteSql(context: Context, table: Table, call: Call, query: Query): Change {
  const alias = context.statement.alias()
  return { sql: `delete from public.${quoted(table.name)} ${alias}${filterSql(context, table, alias, call, query)}`, alias }
}

function changeSql(context: Context, table: Table, call: Call, query: Query): Change {
  if (call.method === 'POST') return insertSql(context, table, call)
  return call.method === 'PATCH' ? updateSql(context, table, call, query) : deleteSql(context, table, call, query)
}

export async function write(tx: Transaction, context: Context, table: Table, call: Call): Promise<Response> {
  const query = parseQuery(call.params)
  const isInsert = call.method === 'POST'
  if (isInsert && query.where.length > 0) throw new GatewayError(400, 'PGRST100', 'An insert takes no filter')
  const { sql, alias } = changeSql(context, table, call, query)
  if (call.prefer.return !== 'representation') {
    // Without `returning`, so that a caller may write what he may not read.
    const { affectedRows = 0 } = await context.statement.run(tx, sql)
    return respond({ status: isInsert ? 201 : 204, rows: affectedRows, total: call.prefer.count ? affectedRows : undefined })
  }
  const written = context.statement.alias()
  const answer = await answerRows(tx, context, call, {
    table,
    from: written,
    before: `with ${written} as (${sql} returning ${allColumns(table, alias)})`,
    // The filter chose the rows before they were written; they may no longer match it.
    query: { ...query, where: [] },
  })
  return respond({ ...answer, status: isInsert ? 201 : 200 })
}
