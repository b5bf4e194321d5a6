export const NO_CONNECTION = 'Server bilan aloqa yo‘q. Qayta urinib ko‘ring'
export const NOT_ALLOWED = 'Bu amal uchun ruxsat yo‘q'

/** With these the backend's own rules refuse, in words for the user. Everything else that has a code speaks of tables and columns. */
const CODES_WITH_WORDS = ['P0001', '42501']

/** An amount that the column or the limit of its table does not hold. */
const isTooMuch = (code: string, message: string) => code === '22003' || (code === '23514' && message.includes('_limits_check'))

/** The text for a toast: what a user can do something about is said in his language. `fallback` is for an error that says nothing to him. */
export function toFriendlyError(error: unknown, fallback = 'Amal bajarilmadi. Qayta urinib ko‘ring'): string {
  const { message: words, code: mark, statusCode } = (error && typeof error === 'object' ? error : {}) as Record<string, unknown>
  const message = String(words ?? '')
  // That of an interrupted request is a number; the store of files has a name of its own for it.
  const code = String((typeof mark === 'string' && mark) || statusCode || '')
  if (/fetch|load failed|network|time(d )?out|module script|javascript mime|preload css/i.test(message)) return NO_CONNECTION
  if (/permission[ _]denied|not authorized|forbidden|row-level security/i.test(message)) return NOT_ALLOWED
  if (isTooMuch(code, message)) return 'Summa juda katta'
  if (code === '23514' && message.includes('_texts_check')) return 'Matn juda uzun'
  return (code && !CODES_WITH_WORDS.includes(code) ? '' : message) || fallback
}

/** Refuses as the backend does by a rule of its own. */
export const refusal = (message: string): Error => Object.assign(new Error(message), { code: 'P0001' })

/** What the backend itself has refused carries a code. A request that was broken off has one too, but it is a number: it may have arrived. */
export function isRefused(error: unknown): error is { code: string } {
  const code = (error as { code?: unknown } | null)?.code
  return typeof code === 'string' && code !== ''
}

/** The backend has this record already, or another one in its place. */
export const isTaken = (error: unknown): boolean => (error as { code?: unknown } | null)?.code === '23505'

/** What a refused server function has answered, if it can be read: the failure carries the HTTP response as `context`. */
export async function readRefusal(error: unknown): Promise<unknown> {
  const response = error && typeof error === 'object' && 'context' in error ? error.context : null
  return response instanceof Response ? response.json().catch(() => undefined) : undefined
}

/** The reason stands in a field of the answer. */
export async function readEdgeFunctionError(error: unknown, fallback: string, fields: readonly string[] = ['error']): Promise<string> {
  return findReason(await readRefusal(error), fields) || fallback
}

/** The first of the fields that says anything; the empty text when none does. */
export function findReason(reply: unknown, fields: readonly string[]): string {
  const values = new Map(Object.entries(reply ?? {}))
  return String(fields.map((field) => values.get(field)).find(Boolean) ?? '')
}
