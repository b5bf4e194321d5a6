import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { DAY_MS } from '#/core/days'
import type { Board, Intent, Phrase, Question } from './learningBoard'

const MOST_ROWS = 200
const MOST_LOGS = 1000
const STATISTICS_MS = 30 * DAY_MS

async function readBoard(): Promise<Board> {
  const [phrases, questions, logs] = await Promise.all([
    backendClient
      .from('ai_glossary')
      .select('*')
      .order('status')
      .order('occurrences', { ascending: false })
      .order('id')
      .limit(MOST_ROWS)
      .throwOnError(),
    backendClient.from('ai_unrecognized').select('*').order('count', { ascending: false }).order('id').limit(MOST_ROWS).throwOnError(),
    backendClient
      .from('ai_logs')
      .select('layer, ms, question')
      .gte('created_at', new Date(Date.now() - STATISTICS_MS).toISOString())
      .order('created_at', { ascending: false })
      .limit(MOST_LOGS)
      .throwOnError(),
  ])
  return { phrases: phrases.data, questions: questions.data, logs: logs.data }
}

/** Read anew at every visit. */
export const boardQuery = queryOptions({ queryKey: ['ai-learning-board'], queryFn: readBoard, staleTime: 0, gcTime: 0 })

export type BoardResult = { ok: true } | { ok: false }

type Answer = { data: readonly unknown[] | null; error: unknown }
/** A row that somebody has deleted, or that may not be changed, changes nothing and gives no error. */
const hasChanged = ({ data, error }: Answer) => !error && data !== null && data.length > 0

export async function decidePhrase(id: string, status: Phrase['status']): Promise<BoardResult> {
  const change = { status, updated_at: new Date().toISOString() }
  return { ok: hasChanged(await backendClient.from('ai_glossary').update(change).eq('id', id).select('id')) }
}

/** From then on the assistant answers the question with this area. */
export async function assignIntent({ id, question_norm }: Question, intent: Intent): Promise<BoardResult> {
  const learned = await backendClient.rpc('ai_learn_glossary', { _phrase: question_norm, _intent: intent })
  if (learned.error) return { ok: false }
  const phrase = question_norm.toLowerCase().trim()
  const approved = backendClient.from('ai_glossary').update({ status: 'approved', intent }).eq('phrase', phrase)
  if (!hasChanged(await approved.select('id'))) return { ok: false }
  return { ok: hasChanged(await backendClient.from('ai_unrecognized').update({ assigned_intent: intent }).eq('id', id).select('id')) }
}
