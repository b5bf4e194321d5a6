import type { Claims, Database, Transaction } from '../database.ts'
import { errorResponse, GatewayError } from './errors.ts'
import { answerRows, respond } from './rest/answer.ts'
import { type Call, isRead, readCall } from './rest/call.ts'
import { type Catalogue, readCatalogue, type Table } from './rest/catalogue.ts'
import { parseQuery } from './rest/parse.ts'
import { callProcedure } from './rest/procedure.ts'
import type { Context } from './rest/select.ts'
import { quoted, Statement } from './rest/statement.ts'
import { write } from './rest/write.ts'

function findTable({ tables }: Catalogue, name: string): Table {
  const table = tables.get(name)
  if (!table) throw new GatewayError(404, 'PGRST205', `Could not find the table 'public.${name}' in the schema cache`)
  return table
}

async function read(tx: Transaction, context: Context, table: Table, call: Call): Promise<Response> {
  return respond(await answerRows(tx, context, call, { table, from: `public.${quoted(table.name)}`, query: parseQuery(call.params) }))
}

function answer(tx: Transaction, context: Context, path: string, call: Call): Promise<Response> {
  const [, procedure, name = ''] = /^\/rest\/v1\/(rpc\/)?([^/]+)$/.exec(path) ?? []
  if (!isRead(call) && !(procedure ? ['POST'] : ['POST', 'PATCH', 'DELETE']).includes(call.method))
    throw new GatewayError(405, 'PGRST117', `Unsupported HTTP method: ${call.method}`)
  if (procedure) return callProcedure(tx, context, name, call)
  const table = findTable(context.catalogue, name)
  return isRead(call) ? read(tx, context, table, call) : write(tx, context, table, call)
}

/**
 * Answers `/rest/v1/<table>` and `/rest/v1/rpc/<name>`: each request is one transaction with the caller's rights,
 * and an error anywhere in it, even in the form of the answer, takes back what it wrote.
 */
export function restHandler(db: Database): (request: Request, claims: Claims) => Promise<Response> {
  let catalogue: Promise<Catalogue> | undefined
  return async (request, claims) => {
    try {
      const call = await readCall(request)
      catalogue ??= readCatalogue(db.owner)
      const context = { catalogue: await catalogue, statement: new Statement(), isWrite: !isRead(call) }
      return await db.as(claims, (tx) => answer(tx, context, new URL(request.url).pathname, call))
    } catch (error) {
      return errorResponse(error)
    }
  }
}
