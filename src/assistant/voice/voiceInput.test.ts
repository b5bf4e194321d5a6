/*
 * Runs the voice input in a real conversation, with the microphone, the recognition, the playback
 * and the server replaced. The tests decide when the phone gives its permission, through `allow`,
 * and when the recording yields its clip, through `say`, and so can tap, close or type at each
 * point in between. They check the state of the microphone, how many questions were asked and what
 * was spoken.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { canRecordSound } from '#/core/soundRecorder'
import type { AssistantAnswer } from '../assistantAnswer'
import { startConversation } from '../panel/conversation'
import { recordQuestion } from './questionRecording'
import { isNativeSpeechAvailable } from './speechInput'
import { isVoiceReplyEnabled, speakText } from './speechPlayback'
import { startVoiceInput } from './voiceInput'

vi.mock('#/core/soundRecorder', () => ({ canRecordSound: vi.fn(() => true) }))
vi.mock('../panel/askAssistant', () => ({ askAssistant: vi.fn() }))
vi.mock('../panel/signals', () => ({ logAiSignal: vi.fn(), noteRephrased: vi.fn() }))
vi.mock('../questionHistory', () => ({ recordQuestion: vi.fn() }))
vi.mock('./questionRecording', () => ({ recordQuestion: vi.fn(), MICROPHONE_REFUSED: '' }))
vi.mock('./speechInput', () => ({ getSpeechInputEngine: () => 'phone', isNativeSpeechAvailable: vi.fn() }))
vi.mock('./speechPlayback', () => ({ isVoiceReplyEnabled: vi.fn(() => false), speakText: vi.fn(), stopSpeechPlayback: vi.fn() }))

const clip = new Blob(['sound'])
const cancel = vi.fn()
/**
 * Both are replaced whenever a recording is requested, so they belong to the newest one.
 */
let allow = () => {}
let say = (_: Blob | null) => {}

beforeEach(() => {
  // The phone recognises nothing itself unless a test says otherwise, so a tap leads to a
  // recording.
  vi.mocked(isNativeSpeechAvailable).mockResolvedValue(false)
  // The phone asks for its permission until the test allows it.
  vi.mocked(recordQuestion).mockImplementation(async (isStillWanted) => {
    await new Promise<void>((resolve) => {
      allow = resolve
    })
    if (!isStillWanted()) return null
    const said = new Promise<Blob | null>((resolve) => {
      say = resolve
    })
    return { stop: () => say(clip), cancel, clip: said }
  })
})
afterEach(() => void vi.clearAllMocks())

function talk(answer: AssistantAnswer = { status: 'info', message: 'Salom' }) {
  const ask = vi.fn(async (_: unknown) => answer)
  const conversation = startConversation(() => {}, ask)
  const voice = startVoiceInput(conversation, () => {})
  conversation.joinVoice(voice)
  const tap = () => {
    // Not awaited: the promise lasts until the recording has ended, which the test brings about
    // only later.
    void voice.toggleVoiceInput()
    return settle()
  }
  return { conversation, ask, tap, mic: () => conversation.getView().mic }
}
/**
 * A timer fires after the promise callbacks that are already due, so whatever can go on without
 * the test has done so.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve))

test('two taps while the phone looks for its recognition open one microphone', async () => {
  const { tap, mic } = talk()
  let answer = (_: boolean) => {}
  const available = new Promise<boolean>((resolve) => {
    answer = resolve
  })
  vi.mocked(isNativeSpeechAvailable).mockReturnValue(available)
  await tap()
  // The microphone still shows as idle here, so this tap must be held off by the listening that
  // the first one began.
  await tap()
  answer(false)
  await settle()
  expect(recordQuestion).toHaveBeenCalledOnce()
  expect(mic()).toBe('listening')
})

// The number says how many questions each round should send: a typed one is asked, while a
// listening that is called off asks nothing.
test.each<[string, (talking: ReturnType<typeof talk>) => unknown, number]>([
  ['a second tap', ({ tap }) => tap(), 0],
  ['the closing', ({ conversation }) => conversation.close(), 0],
  ['a typed question', ({ conversation }) => conversation.sendAssistantTurn({ text: 'Bugungi savdo' }), 1],
])('%s ends a listening that is not allowed yet, and one that runs', async (name, end, requests) => {
  const talking = talk()
  await talking.tap()
  await end(talking)
  // The permission comes too late: the recording is no longer wanted, and no microphone may stay
  // on.
  allow()
  await settle()
  expect(talking.mic()).toBe('idle')
  expect(talking.ask).toHaveBeenCalledTimes(requests)

  if (name === 'a second tap') return // it sends what was said
  await talking.tap()
  allow()
  await settle()
  await end(talking)
  // Once and not twice, since in the first round there was no recording yet that could be
  // cancelled.
  expect(cancel).toHaveBeenCalledOnce()
  // A clip that arrives after the end must not become a question.
  say(clip)
  await settle()
  expect(talking.mic()).toBe('idle')
  // Both rounds count, so the typed question has been asked twice.
  expect(talking.ask).toHaveBeenCalledTimes(requests * 2)
})

test('a device that cannot record says so', async () => {
  vi.mocked(canRecordSound).mockReturnValueOnce(false)
  const { conversation, tap, mic } = talk()
  await tap()
  await settle()
  expect(conversation.getView().messages).toMatchObject([
    { state: { message: "Bu qurilmada ovoz yozish qo'llab-quvvatlanmaydi. Savolni yozib yuboring." }, text: '' },
  ])
  expect(mic()).toBe('idle')
})

test.each<{ on: boolean; answer?: AssistantAnswer; spoken: string[] }>([
  { on: false, spoken: [] },
  { on: true, spoken: ['Salom'] },
  { on: true, answer: { status: 'error', stage: 'transcribe', message: 'Eshitilmadi' }, spoken: [] },
])('spoken replies are on: $on, the answer is $answer.stage: it says $spoken', async ({ on, answer, spoken }) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Before `talk`, because the voice input reads this once, when it starts.
  vi.mocked(isVoiceReplyEnabled).mockReturnValueOnce(on)
  const { conversation } = talk(answer)
  await conversation.sendAssistantTurn({ audio: clip })
  expect(vi.mocked(speakText).mock.calls).toEqual(spoken.map((text) => [text]))
  // The reply to a typed question stays silent, so the count does not grow.
  await conversation.sendAssistantTurn({ text: 'typed' })
  expect(speakText).toHaveBeenCalledTimes(spoken.length)
})
