import { useEffect, useState } from 'react'
import type { Conversation } from '../panel/conversation'
import { isNativeSpeechAvailable } from './speechInput'
import { startVoiceInput } from './voiceInput'

/** What the panel shows of the voice, and its button. */
export type VoiceInput = {
  /** Begins to listen, or ends it. */
  toggleVoiceInput: () => void
  /** What has been understood while the director still speaks. */
  partial: string
}

/** The panel closes with a movement; a tap into it must not open the microphone behind it. */
export function useVoiceInput(conversation: Conversation, isPanelOpen: boolean): VoiceInput {
  const [partial, setPartial] = useState('')
  const [voice] = useState(() => startVoiceInput(conversation, setPartial))
  // The phone may think for seconds before it answers; until then a tap on the microphone would seem to do nothing.
  useEffect(() => void isNativeSpeechAvailable(), [])
  useEffect(() => {
    const leave = conversation.joinVoice(voice)
    return () => {
      voice.interrupt()
      leave()
    }
  }, [conversation, voice])
  return { partial, toggleVoiceInput: () => void (isPanelOpen && voice.toggleVoiceInput()) }
}
