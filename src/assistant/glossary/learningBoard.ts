import type { Database } from '#/core/backend/database'

type Tables = Database['public']['Tables']
export type Phrase = Tables['ai_glossary']['Row']
export type Question = Tables['ai_unrecognized']['Row']
export type Log = Pick<Tables['ai_logs']['Row'], 'layer' | 'ms' | 'question'>
export type Intent = NonNullable<Phrase['intent']>
export type Board = { phrases: Phrase[]; questions: Question[]; logs: Log[] }

/** What a phrase can stand for, in the order of the list to choose from. */
export const AI_INTENT_LABELS: Readonly<Record<Intent, string>> = {
  sales: 'Savdo',
  expenses: 'Xarajat',
  suppliers_debt: 'Distribyutorlar qarzi',
  client_debts: 'Mijozlar qarzi',
  attendance_absent: 'Kim kelmadi',
  attendance_late: 'Kim kech qoldi',
  attendance_present: 'Davomat',
  employees: 'Xodimlar',
  branches: 'Filiallar',
}

export const intentLabel = (intent: string): string =>
  Object.hasOwn(AI_INTENT_LABELS, intent) ? AI_INTENT_LABELS[intent as Intent] : intent

/** Answered without a language model, by one, or once more as before. Other layers are no answers to a question. */
const ANSWERING_LAYERS = ['router', 'ai', 'cache']

export function answerStatistics(logs: readonly Log[]) {
  const answers = logs.filter(({ layer }) => ANSWERING_LAYERS.includes(layer))
  const total = answers.length
  const withoutAi = answers.filter(({ layer }) => layer !== 'ai').length
  const share = total > 0 ? Math.round((withoutAi / total) * 100) : 0
  const averageMs = total > 0 ? Math.round(answers.reduce((sum, { ms }) => sum + ms, 0) / total) : 0
  return { total, shareWithoutAi: share, shareOfAi: total > 0 ? 100 - share : 0, averageMs }
}

const MOST_QUESTIONS = 5
const RECORDING = '[ovoz]'

/** The most frequent first; of equally frequent ones the latest. */
export function topQuestions(logs: readonly Log[]): { text: string; count: number }[] {
  const counts = new Map<string, number>()
  for (const { question } of logs) {
    const text = (question ?? '').trim().toLowerCase()
    if (text && text !== RECORDING) counts.set(text, (counts.get(text) ?? 0) + 1)
  }
  return [...counts]
    .map(([text, count]) => ({ text, count }))
    .sort((a, b) => b.count - a.count)
    .slice(0, MOST_QUESTIONS)
}
