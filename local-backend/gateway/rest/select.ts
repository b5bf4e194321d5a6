import { GatewayError } from '../errors.ts'
import type { Catalogue, Column, Table } from './catalogue.ts'
import type { Condition, Embed, Field, Item, Order, Query, Test } from './parse.ts'
import { findRelation, type Relation } from './relations.ts'
import { arrayLiteral, quoted, type Statement } from './statement.ts'

export type Context = {
  catalogue: Catalogue
  statement: Statement
  /** All colleagues' writes wait while one is at work. So it compares no patterns with rows, and answers no lists that hang on them. */
  isWrite: boolean
}

/** A table inside a statement: what it is, the name by which the statement calls it, and whether many rows may share its row. */
export type Source = { table: Table; alias: string; isShared?: boolean }

const comparisons: Record<string, string> = {
  eq: '=',
  neq: '<>',
  gt: '>',
  gte: '>=',
  lt: '<',
  lte: '<=',
  like: 'like',
  ilike: 'ilike',
}

/** Thousands of columns, conditions and embeds hold up the database for minutes, and everybody with it. A page needs a few dozen. */
const heaviestRequest = 150
/** A long pattern is compared from every letter of a text on. */
const longestPattern = 100

const states = new Set(['null', 'true', 'false', 'unknown'])

export function findColumn(table: Table, name: string): Column {
  const column = table.columns.get(name) ?? table.computed.get(name)
  if (!column) throw new GatewayError(400, '42703', `column ${table.name}.${name} does not exist`)
  return column
}

/** A function of a row gets of it what callers may read. It may have the name of a column that they may not, and answers in its place. */
function columnSql({ columns, computed, hidden, ...table }: Table, alias: string, name: string): string {
  if (!computed.has(name) || hidden.length === 0) return `${alias}.${quoted(name)}`
  const values = [...columns.keys()].map((column) => (hidden.includes(column) ? 'null' : `${alias}.${quoted(column)}`))
  return `public.${quoted(name)}(row(${values.join(', ')})::public.${quoted(table.name)})`
}

function fieldSql({ statement }: Context, { table, alias }: Source, field: Field): { sql: string; type: string } {
  const column = findColumn(table, field.column)
  const steps = field.path.map(({ key, asText }) => (asText ? '->>' : '->') + statement.value(key, /^\d+$/.test(key) ? 'int' : 'text'))
  const last = field.path.at(-1)
  const type = last ? (last.asText ? 'text' : 'jsonb') : column.type
  return { sql: `${columnSql(table, alias, column.name)}${steps.join('')}`, type }
}

function weigh({ statement }: Context, weight = 1): void {
  statement.weight += weight
  if (statement.weight > heaviestRequest) throw new GatewayError(400, 'PGRST100', 'The request asks for too much at once')
}

function testSql(context: Context, source: Source, { field, operator, value }: Test): string {
  weigh(context, operator.endsWith('like') ? 20 : 1)
  const { sql, type } = fieldSql(context, source, field)
  if (Array.isArray(value)) return `${sql} = any(${context.statement.value(arrayLiteral(value), `${type}[]`)})`
  if (operator === 'is' && states.has(value)) return `${sql} is ${value}`
  const comparison = comparisons[operator]
  if (!comparison) throw new GatewayError(400, 'PGRST100', `Unknown condition "${operator}.${value}" on "${field.column}"`)
  if (operator.endsWith('like') && (context.isWrite || value.length > longestPattern))
    throw new GatewayError(400, 'PGRST100', `The pattern for "${field.column}" ${context.isWrite ? 'stands in a write' : 'is too long'}`)
  return `${sql} ${comparison} ${context.statement.value(value, type)}`
}

function conditionSql(context: Context, source: Source, condition: Condition): string {
  const sql =
    condition.kind === 'test'
      ? testSql(context, source, condition)
      : condition.conditions.map((part) => conditionSql(context, source, part)).join(` ${condition.join} `)
  return condition.not ? `not (${sql})` : `(${sql})`
}

/** All conditions of a query, and those that its maker adds, as a `where` clause; nothing when there are none. */
export function whereSql(context: Context, source: Source, conditions: Condition[], links: string[] = []): string {
  const all = [...links, ...conditions.map((condition) => conditionSql(context, source, condition))]
  return all.length > 0 ? ` where ${all.join(' and ')}` : ''
}

function orderSql(context: Context, source: Source, order: Order[]): string {
  const keys = order.map(({ field, descending, nulls }) => {
    weigh(context)
    const { sql } = fieldSql(context, source, field)
    return `${sql}${descending ? ' desc' : ''}${nulls ? ` nulls ${nulls}` : ''}`
  })
  return keys.length > 0 ? ` order by ${keys.join(', ')}` : ''
}

function rangeSql({ statement }: Context, { limit, offset }: Query): string {
  return (limit ? ` limit ${statement.value(limit, 'bigint')}` : '') + (offset ? ` offset ${statement.value(offset, 'bigint')}` : '')
}

/** The key under which a value is answered. It comes from the request, so only plain names pass. */
function outputName(name: string): string {
  if (!/^\w{1,63}$/.test(name))
    throw new GatewayError(400, 'PGRST100', `"${name}" cannot name a value of the answer: use letters and digits`)
  return quoted(name)
}

/** What "*" means: every column that callers may read, or that a function answers. */
export function allColumns(table: Table, alias: string): string {
  if (table.hidden.length === 0) return `${alias}.*`
  const answered = [...table.columns.keys()].filter((name) => !table.hidden.includes(name) || table.computed.has(name))
  return answered.map((name) => `${columnSql(table, alias, name)} as ${quoted(name)}`).join(', ')
}

type Output = { columns: string[]; joins: string; innerJoins: string }

function itemSql(context: Context, source: Source, item: Item): Output {
  weigh(context, item.kind === 'embed' ? 10 : 1)
  if (item.kind === 'embed') return embedSql(context, source, item)
  const column = (sql: string): Output => ({ columns: [sql], joins: '', innerJoins: '' })
  if (item.kind === 'all') return column(allColumns(source.table, source.alias))
  const { field, as } = item
  if (field.column === 'count' && field.path.length === 0 && !source.table.columns.has('count'))
    return column(`count(*) as ${outputName(as ?? 'count')}`)
  return column(`${fieldSql(context, source, field).sql} as ${outputName(as ?? field.path.at(-1)?.key ?? field.column)}`)
}

function embedSql(context: Context, outer: Source, embed: Embed): Output {
  const relation = findRelation(context.catalogue, outer.table, embed)
  // Every sale with its branch, and that with all its sales: a few thousand rows would become millions.
  if (relation.many && (outer.isShared || context.isWrite))
    throw new GatewayError(400, 'PGRST100', `'${embed.target}' would be a list for each '${outer.table.name}'`)
  const alias = context.statement.alias()
  const rows = embeddedRows(context, outer, relation, embed)
  const join = `${embed.inner ? '' : ' left'} join lateral (${rows}) ${alias} on true`
  const value = relation.many ? `${alias}.list` : `row_to_json(${alias})`
  return {
    columns: embed.query.items.length > 0 ? [`${value} as ${outputName(embed.as ?? embed.target)}`] : [],
    joins: join,
    innerJoins: embed.inner ? join : '',
  }
}

function embeddedRows(context: Context, outer: Source, relation: Relation, { query, inner }: Embed): string {
  const source = { table: relation.table, alias: context.statement.alias(), isShared: !relation.many }
  const links = relation.on.map(([from, to]) => `${source.alias}.${quoted(to)} = ${outer.alias}.${quoted(from)}`)
  const { rows } = selectSql(context, source, `public.${quoted(relation.table.name)}`, query, links)
  if (!relation.many) return rows
  const row = context.statement.alias()
  return `select coalesce(json_agg(${row}), '[]') as list from (${rows}) ${row}${inner ? ' having count(*) > 0' : ''}`
}

/** The rows that a query means, and the number of them without its range. */
export function selectSql(
  context: Context,
  source: Source,
  from: string,
  query: Query,
  links: string[] = [],
): { rows: string; count: string } {
  // A long text would fill the memory, if it were answered a hundred times.
  const asked = query.items.map((item) => JSON.stringify(item.kind === 'field' ? item.field : item))
  if (new Set(asked).size < asked.length) throw new GatewayError(400, 'PGRST100', `A column of '${source.table.name}' is asked for twice`)
  const outputs = query.items.map((item) => itemSql(context, source, item))
  const where = whereSql(context, source, query.where, links)
  const columns = outputs.flatMap((output) => output.columns).join(', ')
  const joins = outputs.map((output) => output.joins).join('')
  const innerJoins = outputs.map((output) => output.innerJoins).join('')
  const table = `${from} ${source.alias}`
  return {
    rows: `select ${columns} from ${table}${joins}${where}${orderSql(context, source, query.order)}${rangeSql(context, query)}`,
    count: `select count(*) from ${table}${innerJoins}${where}`,
  }
}
