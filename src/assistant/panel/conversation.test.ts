import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { registerOpenPaths } from '#/core/openPaths'
import type { AssistantAnswer } from '../assistantAnswer'
import { startConversation } from './conversation'
import type { AssistantTurn } from './panelMessage'
import { logAiSignal, noteRephrased } from './signals'

vi.mock('./signals', () => ({ logAiSignal: vi.fn(), noteRephrased: vi.fn() }))
vi.mock('./askAssistant', () => ({ askAssistant: vi.fn() }))
vi.mock('../questionHistory', () => ({ recordQuestion: vi.fn() }))

type Answer = AssistantAnswer | undefined | Error
const sales: AssistantAnswer = { status: 'ok', query_id: 'q1', data: { type: 'sales', title: 'Savdo' } }
const confirm: AssistantAnswer = { status: 'confirm', confirm: { title: 'Xarajat' }, state: { id: 7 } }
const ask: AssistantAnswer = { status: 'ask', ask: { text: 'Qaysi filial?' }, state: { id: 6 } }
const entity = { type: 'client', id: 'c1', name: 'Ali' }

/** A conversation whose server waits until the test answers. */
function talk() {
  const requests: { body: Record<string, unknown>; signal: AbortSignal; answer: (answer: Answer) => void }[] = []
  const openPage = vi.fn()
  const conversation = startConversation(openPage, (body, signal) => {
    return new Promise((resolve, reject) => {
      const answer = (given: Answer) => (given instanceof Error ? reject(given) : resolve(given))
      requests.push({ body: body instanceof FormData ? Object.fromEntries(body) : body, signal, answer })
    })
  })
  const lastRequest = () => requests.at(-1)?.body
  async function turn(input: AssistantTurn | 'retry', answer: Answer) {
    const done = input === 'retry' ? conversation.retry() : conversation.sendAssistantTurn(input)
    const body = lastRequest()
    requests.at(-1)?.answer(answer)
    await done
    return body
  }
  const lastMessage = () => conversation.getView().messages.at(-1)
  return { conversation, requests, openPage, turn, lastMessage }
}

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.stubGlobal('location', new URL('https://volmira.uz/'))
  registerOpenPaths((path) => (path.startsWith('/reports') ? ['direktor'] : undefined))
})
afterEach(() => {
  vi.useRealTimers()
  vi.clearAllMocks()
})

test('an answer that a newer question or the closing has overtaken changes nothing', async () => {
  const { conversation, requests, openPage, turn, lastMessage } = talk()
  const late = conversation.sendAssistantTurn({ text: 'hisobotlarni och' })
  await turn({ text: 'Bugungi savdo' }, sales)
  expect(requests[0]?.signal.aborted).toBe(true)
  requests[0]?.answer({ status: 'nav', nav: { to: '/reports' }, entity })
  await late
  expect(lastMessage()).toMatchObject({ state: sales })
  expect(openPage).not.toHaveBeenCalled()
  expect(await turn({ text: 'uning qarzi' }, sales)).toMatchObject({ context: null, prev: { question: 'Bugungi savdo' } })

  const closed = conversation.sendAssistantTurn({ text: 'Kecha savdo' })
  const before = conversation.getView().messages
  conversation.close()
  requests.at(-1)?.answer(sales)
  await closed
  expect(conversation.getView().messages).toBe(before)
})

test('what an ask step holds goes with any turn, what a confirm step holds with its own buttons alone', async () => {
  const { conversation, turn } = talk()
  await turn({ text: 'xarajat yoz' }, ask)
  expect(conversation.getView().isAsked).toBe(true)
  expect(await turn({ text: 'Chilonzor' }, confirm)).toMatchObject({ text: 'Chilonzor', state: { id: 6 } })
  expect((await turn({ text: 'Bugungi savdo' }, confirm))?.state).toBeUndefined()
  expect(conversation.getView().messages[3]).toMatchObject({ answered: 'Bugungi savdo' })
  expect((await turn({ reply: { value: 'undo:1', label: 'Bekor qilish' } }, confirm))?.state).toBeUndefined()
  const decision = await turn({ reply: { value: '__confirm', label: 'Tasdiqlayman' } }, sales)
  expect(decision).toMatchObject({ text: 'Tasdiqlayman', reply: '__confirm', state: { id: 7 } })
})

test.each([
  ['Ha', '__confirm'],
  ['ҳа', '__confirm'],
  ['tasdiqlayman', '__confirm'],
  ['yo‘q', '__cancel'],
  ['Bekor.', '__cancel'],
  ['ha, Chilonzor', undefined],
])('"%s" typed below a confirm step answers it with %s', async (text, reply) => {
  const { turn } = talk()
  await turn({ text: 'xarajat yoz' }, confirm)
  const sent = await turn({ text }, confirm)
  expect([sent?.reply, sent?.state]).toEqual([reply, reply && { id: 7 }])
  expect((await turn({ text, voice: true }, sales))?.reply, 'heard').toBeUndefined()
  expect((await turn({ text }, sales))?.reply, 'asked nothing').toBeUndefined()
})

test.each<[string, AssistantTurn]>([
  ['a decision', { reply: { value: '__confirm', label: 'Tasdiqlayman' } }],
  ['a choice', { select: entity }],
])('%s whose answer got lost is repeated as it was', async (_, lost) => {
  const { turn, lastMessage } = talk()
  await turn({ text: 'Bugungi savdo' }, sales)
  await turn({ text: 'xarajat yoz' }, confirm)
  const first = await turn(lost, new Error('network'))
  expect(lastMessage()).toMatchObject({ state: { message: "Tarmoq xatosi. Internetni tekshirib qayta urinib ko'ring." } })
  expect(await turn('retry', { status: 'info', message: 'Yozildi' })).toEqual(first)
  expect(lastMessage()).toMatchObject({ info: 'Yozildi' })
})

test.each<[string, Answer, object]>([
  ['no answer', undefined, { state: { status: 'error', message: "Tarmoq xatosi. Internetni tekshirib qayta urinib ko'ring." } }],
  ['a question without words', { status: 'ask', ask: { text: '' } }, { state: { status: 'error' } }],
  ['a help without a title', { status: 'help', help: { title: '' } }, { state: { status: 'error' } }],
  ['a way to nowhere', { status: 'nav', nav: { to: '' } }, { state: { status: 'error' } }],
  ['a way out of the application', { status: 'nav', nav: { to: '//example.com' } }, { info: 'Sahifa ochilmadi' }],
  ['a page that does not exist', { status: 'nav', nav: { to: '/nowhere' }, message: 'Ochyapman' }, { info: 'Sahifa ochilmadi' }],
  ['a page', { status: 'nav', nav: { to: '/reports?x=1' } }, { info: 'Sahifa ochilmoqda…' }],
])('%s', async (_, answer, message) => {
  const { turn, lastMessage, openPage } = talk()
  await turn({ text: 'hisobotlarni och' }, answer)
  expect(lastMessage()).toMatchObject(message)
  expect(openPage.mock.calls).toEqual('info' in message && message.info === 'Sahifa ochilmoqda…' ? [['/reports?x=1']] : [])
})

test('nobody waits longer than 45 seconds, and a slow answer is reported', async () => {
  const { conversation, lastMessage } = talk()
  const asked = conversation.sendAssistantTurn({ text: 'Bu oy savdo' })
  expect(conversation.getView()).toMatchObject({ mic: 'processing', progress: 0, topic: 'Savdo' })
  await vi.advanceTimersByTimeAsync(2500)
  expect(conversation.getView().progress).toBe(2)
  await vi.advanceTimersByTimeAsync(42_500)
  await asked
  expect(lastMessage()).toMatchObject({ state: { message: "Javob berish vaqti tugadi. Qayta urinib ko'ring." } })
  expect(conversation.getView()).toMatchObject({ mic: 'idle', progress: -1 })
  expect(logAiSignal).toHaveBeenCalledExactlyOnceWith('slow', '', { ms: 45_000, question: 'Bu oy savdo' })
})

test('the server hears what was asked again, chosen and left at once', async () => {
  const { conversation, turn } = talk()
  await turn({ text: 'Bugungi savdo' }, sales)
  await turn({ text: 'savdo bugungi' }, new Error('network'))
  expect(noteRephrased).toHaveBeenCalledExactlyOnceWith('Bugungi savdo')
  expect(await turn({ select: entity }, sales)).toEqual({
    state: undefined,
    context: null,
    prev: { question: 'Bugungi savdo' },
    select: entity,
    learn: 'Bugungi savdo',
  })
  vi.setSystemTime(Date.now() + 2999)
  conversation.close()
  expect(vi.mocked(logAiSignal).mock.calls).toEqual([
    ['rephrase', 'q1', { prev: 'Bugungi savdo', text: 'savdo bugungi' }],
    ['choice_selected', 'q1', { entity_type: 'client', entity_id: 'c1', name: 'Ali', question: 'Bugungi savdo' }],
    ['abandon', 'q1', { question: 'Bugungi savdo' }],
  ])
})

test('a recording shows what was heard in it, and its answer can be spoken', async () => {
  const { conversation, turn } = talk()
  const side = { interrupt: vi.fn(), reply: vi.fn() }
  conversation.joinVoice(side)
  await turn({ text: 'xarajat yoz' }, ask)
  const body = await turn({ audio: new Blob(['sound'], { type: 'audio/mp4' }) }, { ...sales, heard: 'Bugungi savdo' })
  expect(body).toEqual({ audio: expect.objectContaining({ name: 'savol.m4a' }), state: '{"id":6}', prev: '{"question":"xarajat yoz"}' })
  expect(conversation.getView().messages.slice(-2)).toMatchObject([
    { text: 'Bugungi savdo', heard: 'Bugungi savdo' },
    { text: 'Bugungi savdo', queryId: 'q1' },
  ])
  expect(side.reply).toHaveBeenCalledOnce()
  expect(side.interrupt).toHaveBeenCalledTimes(2)
})
