import type { AssistantAnswer, AssistantRequest } from '#/assistant/assistantAnswer'
import { answerTurn, refuseQuestion } from '../assistant/answer.ts'
import { openPharmacy } from '../assistant/pharmacy.ts'
import { readRequest } from '../assistant/request.ts'
import type { Claims, Database } from '../database.ts'
import { refusalText } from '../gateway/errors.ts'
import type { ServerFunction } from '../gateway/functions.ts'

const NO_SPEECH: AssistantAnswer = { status: 'error', stage: 'transcribe', message: 'Bu serverda ovoz tanilmaydi. Savolni yozib yuboring.' }

/** With the director's own rights. A question that nobody understood waits for him in the settings. */
const answer = (database: Database, claims: Claims, request: AssistantRequest) =>
  database.as(claims, async (tx) => {
    const pharmacy = await openPharmacy(tx)
    const found = await answerTurn(pharmacy, request)
    if (found) return found
    if (request.text) await tx.query(`select ai_note_unrecognized($1, $1, 'unknown')`, [request.text])
    return refuseQuestion(pharmacy, request.text ?? '')
  })

/** Answers the id of the row, by which signals and reports name the answer. */
async function log(database: Database, { sub }: Claims, question: string | null, ms: number): Promise<string | undefined> {
  const { rows } = await database.as({ role: 'service_role', sub }, (tx) =>
    tx.query<{ id: string }>(`insert into ai_logs (layer, ms, question) values ('router', $1, $2) returning id`, [ms, question]),
  )
  return rows[0]?.id
}

/** The director's assistant. It has no language model: word rules over the real tables. */
const assistant: ServerFunction = async ({ body, isForm, claims }, { database }) => {
  const start = performance.now()
  const isAllowed = await database.as(claims, async (tx) => (await tx.query('select where is_director()')).rows.length > 0)
  if (!isAllowed) return { status: 403, body: { status: 'error', message: 'Bu amal uchun ruxsat yo‘q' } }

  const request = readRequest(body)
  const found = isForm
    ? NO_SPEECH
    : await answer(database, claims, request).catch((error) => ({ status: 'error', message: refusalText(error) }))
  // The words on buttons are no questions.
  const question = isForm ? '[ovoz]' : request.reply ? null : request.text || null
  const query_id = await log(database, claims, question, Math.round(performance.now() - start))
  return { body: { query_id, ...found } }
}
export default assistant
