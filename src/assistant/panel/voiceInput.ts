/** What the panel shows of the voice, and its button. */
export type VoiceInput = {
  /** Begins to listen, or ends it. */
  toggleVoiceInput: () => void
  /** What has been understood while the director still speaks. */
  partial: string
}
