import { GatewayError } from '../errors.ts'
import { readJson } from '../json.ts'

const preferences = {
  return: ['minimal', 'representation'],
  count: ['exact', 'planned', 'estimated'],
  resolution: ['merge-duplicates', 'ignore-duplicates'],
  missing: ['default', 'null'],
}
type Preference = keyof typeof preferences
const isPreference = (name: string): name is Preference => Object.hasOwn(preferences, name)

/** A request as the query interface sees it: its parameters and body, and the form in which it wants its answer. */
export type Call = {
  method: string
  params: URLSearchParams
  body: string
  prefer: Partial<Record<Preference, string>>
  /** One object is asked for instead of a list: any other number of rows is an error. */
  single: boolean
}

function readPreferences(header: string): Call['prefer'] {
  const prefer: Call['prefer'] = {}
  for (const part of header.split(',').filter((text) => text.trim())) {
    const [name = '', value = ''] = part.trim().split('=')
    // A wish that is passed over would give another result than the caller counts on.
    if (!isPreference(name) || !preferences[name].includes(value))
      throw new GatewayError(400, 'PGRST122', `Unknown preference "${part.trim()}"`)
    prefer[name] = value
  }
  return prefer
}

function wantsSingle(accept: string): boolean {
  const types = accept.split(',').map((type) => type.trim())
  if (types.includes('application/vnd.pgrst.object+json')) return true
  if (types.some((type) => /^(\*\/\*|application\/(\*|json))\s*(;|$)/.test(type))) return false
  throw new GatewayError(406, 'PGRST107', `None of these media types are available: ${accept}`)
}

function checkSchema(headers: Headers): void {
  const schemas = [headers.get('accept-profile'), headers.get('content-profile')]
  if (schemas.some((schema) => schema && schema !== 'public'))
    throw new GatewayError(406, 'PGRST106', 'Only the schema public can be reached')
}

export async function readCall(request: Request): Promise<Call> {
  const { headers, method } = request
  checkSchema(headers)
  return {
    method,
    params: new URL(request.url).searchParams,
    body: await request.text(),
    prefer: readPreferences(headers.get('prefer') ?? ''),
    single: wantsSingle(headers.get('accept') ?? '*/*'),
  }
}

export const isRead = ({ method }: Call): boolean => method === 'GET' || method === 'HEAD'

/** The object or list of objects of a body. The text itself goes to the database, which keeps every digit of a number. */
export function parseBody(body: string): unknown {
  try {
    return readJson(body)
  } catch {
    throw new GatewayError(400, 'PGRST102', 'Empty or invalid json')
  }
}

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
