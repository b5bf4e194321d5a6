import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'

type SignalRow = Database['public']['Tables']['ai_signals']['Row']
export type SignalType = SignalRow['signal_type']
export type SignalMeta = Record<string, string | number | boolean | undefined>

/** From these the server learns how its answers are used. Nobody waits for them, and a lost one is no harm. */
export function logAiSignal(type: SignalType, queryId: string | null | undefined, meta: SignalMeta = {}): void {
  forget(backendClient.from('ai_signals').insert({ signal_type: type, query_id: queryId || null, meta }))
}

/** The question had to be asked again: the director can give it a meaning in the settings. */
export function noteRephrased(question: string): void {
  forget(backendClient.rpc('ai_note_unrecognized', { _norm: question.toLowerCase().trim(), _sample: question, _reason: 'rephrase' }))
}

function forget(request: PromiseLike<unknown>): void {
  request.then(undefined, () => undefined)
}
