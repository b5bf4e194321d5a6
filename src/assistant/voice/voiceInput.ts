/*
 * Leads from a tap on the microphone to a question in the conversation. The tap chooses between
 * recognition by the phone, which sends text, and a recording, which sends audio; both end in
 * `end` or `fail`. `current` holds the one listening that counts, and whatever comes back after a
 * wait is compared with it, so that a closed or replaced listening sends nothing. Replies are read
 * aloud from here too, if that is on.
 */
import { hapticTap } from '#/core/haptics'
import { canRecordSound } from '#/core/soundRecorder'
import type { Conversation, VoiceSide } from '../panel/conversation'
import { localError } from '../panel/panelMessage'
import { publishMicLevel } from './micLevel'
import { startNativeSpeechSession } from './nativeSpeech'
import { MICROPHONE_REFUSED, recordQuestion } from './questionRecording'
import { toSpeakableText } from './speakableText'
import { getSpeechInputEngine, isNativeSpeechAvailable, markNativeSpeechUnavailable } from './speechInput'
import { isVoiceReplyEnabled, speakText, stopSpeechPlayback } from './speechPlayback'

const NOTHING_HEARD = 'Ovoz eshitilmadi. Yana gapiring yoki yozib yuboring.'
const OFFLINE = "Internet aloqasi yo'q. Tekshirib, qayta urinib ko'ring."
const MICROPHONE_BUSY = 'Mikrofon band edi. Qayta bosib gapiring.'

/** With any other error the phone cannot recognise Uzbek. */
const NATIVE_ERRORS: Record<string, string | undefined> = {
  permission: MICROPHONE_REFUSED,
  network: OFFLINE,
  network_timeout: OFFLINE,
  no_match: NOTHING_HEARD,
  speech_timeout: NOTHING_HEARD,
  busy: MICROPHONE_BUSY,
  client: MICROPHONE_BUSY,
}

/** From a tap on the microphone to the question or the failure. Whoever has waited looks whether it is still the current one. */
type Listening = { ear?: { stop(): void; cancel(): void } }

type VoiceControl = VoiceSide & {
  /** A tap on the microphone: begins to listen, or ends it. */
  toggleVoiceInput(): Promise<void>
}

/** The director's voice in a conversation: recognised by the phone while he speaks, or recorded for the server. */
export function startVoiceInput(conversation: Conversation, showPartial: (text: string) => void): VoiceControl {
  // Read once, so a later change does not affect a voice input that has already started.
  const speaksReplies = isVoiceReplyEnabled()
  let current: Listening | undefined

  function end() {
    current?.ear?.cancel()
    current = undefined
    showPartial('')
    publishMicLevel(0)
    // Another state, such as `processing`, is not the listening's to reset.
    if (conversation.getView().mic === 'listening') conversation.setMic('idle')
  }
  function fail(text: string) {
    // Ends first, so that the microphone is already idle when the message appears.
    end()
    conversation.addMessage(localError(text))
  }

  async function recognise(listening: Listening) {
    // Set before the phone has allowed anything, so that a tap meanwhile ends the listening.
    conversation.setMic('listening')
    const callbacks = {
      onPartial: showPartial,
      onLevel: publishMicLevel,
      onFinal(text: string) {
        // Empty when the phone gave neither a result nor a partial text, as after a stop in
        // silence.
        if (!text) return fail(NOTHING_HEARD)
        end()
        void conversation.sendAssistantTurn({ text, voice: true })
      },
      onError(name: string) {
        const text = NATIVE_ERRORS[name]
        if (text) return fail(text)
        // An error that is not in the list, such as `start_failed`, rules the phone out for the
        // rest of the run. The next tap finds it unavailable and records for the server.
        markNativeSpeechUnavailable()
        end()
        const info = "Telefon ovoz tanishi o'zbek tilida ishlamadi — endi OpenAI orqali tinglayman. Mikrofonni qayta bosing."
        conversation.addMessage({ info })
      },
    }
    listening.ear = (await startNativeSpeechSession(callbacks, () => current === listening)) ?? undefined
  }

  async function record(listening: Listening) {
    if (!canRecordSound()) return fail("Bu qurilmada ovoz yozish qo'llab-quvvatlanmaydi. Savolni yozib yuboring.")
    conversation.setMic('listening')
    try {
      const recording = await recordQuestion(() => current === listening)
      if (!recording) return
      // Set before the clip is awaited: the next tap needs it to stop the recording, and without a
      // stop the clip would not follow.
      listening.ear = recording
      const audio = await recording.clip
      // The listening may have been called off while the sound was recorded, and then nothing is
      // sent or reported.
      if (current !== listening) return
      if (!audio) return fail("Ovoz juda qisqa, qayta urinib ko'ring.")
      end()
      void conversation.sendAssistantTurn({ audio })
    } catch (error) {
      // A failure of a listening that nobody wants any more is not shown.
      if (current === listening) fail((error as Error).message)
    }
  }

  return {
    async toggleVoiceInput() {
      hapticTap()
      const { mic } = conversation.getView()
      if (mic === 'processing') return
      // While the phone still asks for its permission there is nothing to stop: it will not be wanted any more.
      if (mic === 'listening') return current?.ear ? current.ear.stop() : end()
      // The first tap is still finding out whether the phone can recognise; the microphone is not
      // `listening` yet, and a second one must not be opened.
      if (current) return
      stopSpeechPlayback()
      const listening: Listening = {}
      // Set before the first wait, or two quick taps would both get past the check above.
      current = listening
      const isByPhone = getSpeechInputEngine() === 'phone' && (await isNativeSpeechAvailable())
      // If the panel was closed during the wait, `current` is empty and no microphone is opened.
      if (current === listening) await (isByPhone ? recognise(listening) : record(listening))
    },
    interrupt() {
      stopSpeechPlayback()
      end()
    },
    reply(message) {
      // When the server could not make out the recording, the message is only shown and not
      // spoken.
      const isUnheard = 'state' in message && message.state.status === 'error' && message.state.stage === 'transcribe'
      if (speaksReplies && !isUnheard) void speakText(toSpeakableText(message))
    },
  }
}
