/*
 * Has the server turn a text into sound and plays it, one at a time. `speakText` stops whatever
 * plays, remembers the count of stops, and plays the answer only if that count has not moved while
 * it waited. So a stop, or a newer text, also calls off speech that has not arrived yet. `playing`
 * holds the current player with its object URL, which is released at the stop.
 */
import { backendClient } from '#/core/backend/client'
import { deviceStore } from '#/core/deviceStore'

export const ASSISTANT_VOICES = [
  { id: 'nova', label: 'Nova', hint: 'Yumshoq, iliq' },
  { id: 'shimmer', label: 'Shimmer', hint: 'Yengil, tiniq' },
  { id: 'coral', label: 'Coral', hint: 'Samimiy, jonli' },
  { id: 'sage', label: 'Sage', hint: 'Vazmin, ishonchli' },
] as const

type AssistantVoice = (typeof ASSISTANT_VOICES)[number]['id']

const VOICE_KEY = 'ai_voice'

export function getAssistantVoice(): AssistantVoice {
  const stored = deviceStore.get(VOICE_KEY)
  // With nothing stored, or an id that is not in the list, the voice is `nova`.
  return ASSISTANT_VOICES.find(({ id }) => id === stored)?.id ?? 'nova'
}

/** Spoken replies are off. */
export const VOICE_REPLY_DEFAULT = false
export const isVoiceReplyEnabled = (): boolean => VOICE_REPLY_DEFAULT

const LONGEST_TEXT = 450
/** Fewer bytes are no speech. */
const SHORTEST_SOUND = 500

let playing: { audio: HTMLAudioElement; url: string } | undefined
/** Every stop counts on: speech that was asked for before it must not begin after it. */
let stops = 0

export function stopSpeechPlayback(): void {
  // Counted even when nothing plays, because a request may be under way.
  stops += 1
  if (!playing) return
  const { audio, url } = playing
  playing = undefined
  audio.pause()
  URL.revokeObjectURL(url)
}

/** Answers whether the server's voice has begun to speak. */
export async function speakText(
  text: string,
  voice: AssistantVoice = getAssistantVoice(),
  onSpeaking: (isSpeaking: boolean) => void = () => {},
): Promise<boolean> {
  const speak = text.replace(/\s+/g, ' ').trim().slice(0, LONGEST_TEXT)
  if (!speak) return false
  stopSpeechPlayback()
  // Read after its own stop: taken before, it would differ from `stops` at once and nothing would
  // ever play.
  const turn = stops
  try {
    const { data, error } = await backendClient.functions.invoke('ai-assistant', { body: { speak, voice } })
    if (error || !(data instanceof Blob) || data.size < SHORTEST_SOUND || turn !== stops) return false
    const url = URL.createObjectURL(new Blob([data], { type: 'audio/mpeg' }))
    const audio = new Audio(url)
    // Set before `play` is awaited, so that a stop in the meantime finds the player.
    playing = { audio, url }
    const end = () => {
      // A player that has been stopped or replaced must not end the one that plays now.
      if (playing?.audio !== audio) return
      onSpeaking(false)
      stopSpeechPlayback()
    }
    audio.onended = end
    audio.onerror = end
    onSpeaking(true)
    await audio.play()
    return true
  } catch {
    onSpeaking(false)
    // A request that fails late must not silence newer speech.
    if (turn === stops) stopSpeechPlayback()
    return false
  }
}
