import type { Transaction } from '../../database.ts'
import { GatewayError } from '../errors.ts'
import { answerRows, respond } from './answer.ts'
import { type Call, isRead, isRecord, parseBody } from './call.ts'
import type { Catalogue, Procedure } from './catalogue.ts'
import { parseQuery } from './parse.ts'
import type { Context } from './select.ts'
import { quoted } from './statement.ts'

/** Procedures that go through years of records, with their seconds. Others have those of every request. */
const patience: Record<string, number> = { inkassatsiya_eski_yopish: 60 }

/** By its name and the names of what is sent; everything that it needs must be there. */
function findProcedure({ procedures }: Catalogue, name: string, sent: string[]): Procedure {
  const [procedure, ...others] = procedures.filter(
    (one) =>
      one.name === name &&
      sent.every((key) => one.arguments.some((argument) => argument.name === key)) &&
      one.arguments.every((argument) => !argument.required || sent.includes(argument.name)),
  )
  const call = `public.${name}(${sent.join(', ')})`
  if (!procedure) throw new GatewayError(404, 'PGRST202', `Could not find the function ${call} in the schema cache`)
  if (others.length > 0) throw new GatewayError(300, 'PGRST203', `More than one function answers to ${call}`)
  return procedure
}

/** Splits the address of a read into the arguments and what is asked of the rows. */
function argumentsOfAddress({ procedures }: Catalogue, name: string, { params }: Call) {
  const types = new Map(procedures.filter((one) => one.name === name).flatMap((one) => one.arguments.map(({ name, type }) => [name, type])))
  const isJson = (key: string) => types.get(key)?.startsWith('json')
  const sent = [...params].filter(([key]) => types.has(key)).map(([key, value]) => [key, isJson(key) ? parseBody(value) : value])
  return { json: JSON.stringify(Object.fromEntries(sent)), rest: [...params].filter(([key]) => !types.has(key)) }
}

/** The procedure with its arguments, as a table named `alias`. The database turns each argument from JSON into its type. */
function callSql({ statement }: Context, procedure: Procedure, sent: string[], json: string, alias: string): string {
  const name = `public.${quoted(procedure.name)}`
  const given = procedure.arguments.filter((argument) => sent.includes(argument.name))
  if (given.length === 0) return `${name}() ${alias}`
  const values = statement.alias()
  const types = given.map((argument) => `${quoted(argument.name)} ${argument.type}`).join(', ')
  const passed = given.map((argument) => `${quoted(argument.name)} => ${values}.${quoted(argument.name)}`).join(', ')
  return `jsonb_to_record(${statement.value(json, 'jsonb')}) as ${values}(${types}), ${name}(${passed}) ${alias}`
}

async function answerValue(tx: Transaction, context: Context, { set }: Procedure, from: string, alias: string): Promise<Response> {
  const value = `to_json(${alias}.value)`
  const sql = `select ${set ? `coalesce(json_agg(${value}), '[]')` : value}::text as body from ${from}(value)`
  const { rows } = await context.statement.run<{ body: string | null }>(tx, sql)
  return respond({ status: 200, body: rows[0]?.body ?? 'null', rows: 1 })
}

export async function callProcedure(tx: Transaction, context: Context, name: string, call: Call): Promise<Response> {
  const { json, rest } = isRead(call)
    ? argumentsOfAddress(context.catalogue, name, call)
    : { json: call.body || '{}', rest: [...call.params] }
  const values = parseBody(json)
  if (!isRecord(values)) throw new GatewayError(400, 'PGRST102', 'Arguments are sent as one object')
  const sent = Object.keys(values)
  const procedure = findProcedure(context.catalogue, name, sent)
  // The client repeats a failed read by itself; what it repeats must not write.
  if (isRead(call)) await tx.exec('set transaction read only')

  if (patience[name]) await tx.exec(`set local statement_timeout = '${patience[name]}s'`)

  const alias = context.statement.alias()
  const from = callSql(context, procedure, sent, json, alias)
  if (procedure.nothing) {
    await context.statement.run(tx, `select from ${from}`)
    return new Response(null, { status: 204 })
  }
  if (!procedure.rows) {
    if (rest.length > 0) throw new GatewayError(400, 'PGRST100', `${name} answers no rows that "${rest[0]?.[0]}" could apply to`)
    return answerValue(tx, context, procedure, from, alias)
  }
  const called = context.statement.alias()
  const answer = await answerRows(tx, context, procedure.set ? call : { ...call, single: true }, {
    table: procedure.rows,
    from: called,
    // Apart from the query, so that it runs once even when its rows are also counted.
    before: `with ${called} as (select ${alias}.* from ${from})`,
    query: parseQuery(rest),
  })
  return respond(answer)
}
