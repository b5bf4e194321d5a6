import { AI_FOLLOW_UP_CHIPS, AI_SUGGESTED_QUESTIONS } from '#/assistant/suggestions'
import { seededRandom } from './random.ts'
import { type AreaDemo, dateAfter, type Stage, todayInTashkent } from './stage.ts'

const QUESTIONS = [...new Set([...AI_SUGGESTED_QUESTIONS, ...Object.values(AI_FOLLOW_UP_CHIPS).flat()])]

/** What the director has asked in the last month. */
async function askQuestions({ database, pharmacy }: Stage): Promise<void> {
  const random = seededRandom('assistant')
  const logs = Array.from({ length: 30 }, (_, ago) => dateAfter(todayInTashkent(), -ago - 1)).flatMap((day) =>
    Array.from({ length: random.whole(1, 5) }, (_, turn) => ({
      pharmacy_id: pharmacy.id,
      layer: 'router',
      ms: random.whole(20, 90),
      // Most often the first ones, which stand ready to be tapped.
      question: QUESTIONS[Math.min(random.whole(0, 5), random.whole(0, QUESTIONS.length - 1))],
      created_at: `${day}T${18 + Math.floor(turn / 2)}:${turn % 2 ? 40 : 10}:00+05:00`,
    })),
  )
  await database.owner.query(
    `insert into ai_logs (pharmacy_id, layer, ms, question, created_at)
     select pharmacy_id, layer, ms, question, created_at from jsonb_populate_recordset(null::ai_logs, $1)`,
    [JSON.stringify(logs)],
  )
}

/** Two phrases in use, one that waits, and what was not understood. */
async function teachPhrases({ database, pharmacy }: Stage): Promise<void> {
  await database.owner.query(
    `insert into ai_glossary (pharmacy_id, phrase, intent, occurrences, status) values
       ($1, 'kassa qalay', 'sales', 6, 'approved'), ($1, 'kimlardan pul olamiz', 'client_debts', 3, 'approved'),
       ($1, 'firmalarga qancha', 'suppliers_debt', 2, 'pending')`,
    [pharmacy.id],
  )
  await database.owner.query(
    `insert into ai_unrecognized (pharmacy_id, question_norm, sample, count, reason) values
       ($1, 'kassada nima gap', 'Kassada nima gap', 4, 'rephrase'), ($1, 'bozor qanday', 'Bozor qanday', 2, 'unknown'),
       ($1, 'odamlar joyidami', 'Odamlar joyidami?', 1, 'unknown')`,
    [pharmacy.id],
  )
}

export const demo: AreaDemo = {
  async finish(stage) {
    await askQuestions(stage)
    await teachPhrases(stage)
  },
}
