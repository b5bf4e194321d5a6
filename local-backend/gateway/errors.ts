type ErrorDetails = { details?: string; hint?: string }

/** A refusal of the gateway itself, in the form in which the database reports its own. */
export class GatewayError extends Error {
  readonly status: number
  readonly code: string
  readonly details: string | null
  readonly hint: string | null

  constructor(status: number, code: string, message: string, { details, hint }: ErrorDetails = {}) {
    super(message)
    this.status = status
    this.code = code
    this.details = details ?? null
    this.hint = hint ?? null
  }
}

/** Statuses by the database's error code, the longest beginning that fits. What the caller sent wrongly is a 400. */
const statuses: Record<string, number> = {
  '23503': 409,
  '23505': 409,
  '25006': 405,
  '42501': 403,
  '42P01': 404,
  '42P17': 500,
  P0001: 400,
  '08': 503,
  '53': 503,
  '57': 500,
  '24': 500,
  '25': 500,
  '40': 500,
  '55': 500,
  '58': 500,
  P0: 500,
  XX: 500,
}

const statusOf = (code: string) => statuses[code] ?? statuses[code.slice(0, 2)] ?? 400

type DatabaseError = Error & { code: string; detail?: string; hint?: string }

const isDatabaseError = (error: unknown): error is DatabaseError =>
  error instanceof Error && 'severity' in error && 'code' in error && typeof error.code === 'string'

/** What a log may tell of an error. The database adds the parameters of a statement to its errors, and keys may be among them. */
export function describeError(error: unknown): string {
  if (!(error instanceof Error)) return 'unknown error'
  return 'code' in error ? `${error.code} ${error.message}` : (error.stack ?? error.message)
}

/** Why the database refused what a server function asked for, in words for the user. Any other error is thrown on. */
export function refusalText(error: unknown): string {
  if (isDatabaseError(error)) {
    if (error.code === 'P0001') return error.message
    if (error.code === '42501') return 'Bu amal uchun ruxsat yo‘q'
    if (/^2[23]/.test(error.code)) return "Ma'lumotlarda xatolik bor"
  }
  throw error
}

/** The answer for whatever went wrong: `{code, message, details, hint}` with its status. */
export function errorResponse(error: unknown): Response {
  if (error instanceof GatewayError) {
    const { code, message, details, hint } = error
    return Response.json({ code, message, details, hint }, { status: error.status })
  }
  if (isDatabaseError(error)) {
    const { code, message, detail, hint } = error
    return Response.json({ code, message, details: detail ?? null, hint: hint ?? null }, { status: statusOf(code) })
  }
  // Our own fault. Its text stays here; the device reads the answer as a passing one and asks again later.
  console.error(describeError(error))
  return Response.json({ code: 'XX000', message: 'Internal error', details: null, hint: null }, { status: 500 })
}
