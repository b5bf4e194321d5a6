import { FunctionsFetchError, FunctionsHttpError } from '@supabase/supabase-js'
import { backendClient } from './client'
import { findReason, NO_CONNECTION, readEdgeFunctionError, toFriendlyError } from './errors'

export type FunctionResult<Reply> = { ok: true; data: Reply } | { ok: false; error: string }

/**
 * Calls a server function. A refusal comes with the reason that the function gave, which stands in one of `fields`; without one
 * with `fallback`, or with a text that tells a dead network from a failure.
 */
export async function callFunction<Reply = Record<string, unknown>>(
  name: string,
  body?: Record<string, unknown>,
  fallback?: string,
  fields: readonly string[] = ['error'],
): Promise<FunctionResult<Reply>> {
  const { data, error } = await backendClient.functions.invoke(name, { body })
  if (error) {
    const unknownReason = error instanceof FunctionsFetchError ? NO_CONNECTION : toFriendlyError(null)
    return { ok: false, error: (await readPlainReason(error)) || (await readEdgeFunctionError(error, fallback ?? unknownReason, fields)) }
  }
  const refusal = data?.success === true ? '' : findReason(data, fields)
  return refusal ? { ok: false, error: refusal } : { ok: true, data }
}

/** Some functions refuse with a sentence instead of a record. */
async function readPlainReason(error: unknown): Promise<string> {
  const response: unknown = error instanceof FunctionsHttpError && error.context
  const isPlain = response instanceof Response && response.headers.get('content-type')?.startsWith('text/plain')
  return isPlain ? response.text().catch(() => '') : ''
}
