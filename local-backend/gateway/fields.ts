import { GatewayError } from './errors.ts'
import { readJson } from './json.ts'

/** The fields of a JSON body. */
export async function fieldsOf(request: Request): Promise<Record<string, unknown>> {
  const body = await request
    .text()
    .then(readJson)
    .catch(() => undefined)
  if (typeof body !== 'object' || body === null) throw new GatewayError(400, 'bad_json', 'The body must be a JSON object')
  return body as Record<string, unknown>
}

/** The named texts of a request's body; whatever is missing or no text is empty. */
export function textsOf<Name extends string>(body: unknown, ...names: Name[]): Record<Name, string> {
  const sent = (typeof body === 'object' && body !== null ? body : {}) as Record<string, unknown>
  const text = (value: unknown) => (typeof value === 'string' ? value : '')
  return Object.fromEntries(names.map((name) => [name, text(sent[name])])) as Record<Name, string>
}
