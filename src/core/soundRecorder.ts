export type SoundRecording = {
  /** Ends it and answers what was recorded; null when there was no sound. */
  stop(): Promise<Blob | null>
}

export const canRecordSound = (): boolean => Boolean(navigator.mediaDevices?.getUserMedia) && 'MediaRecorder' in globalThis

const PREFERRED_TYPE = 'audio/mp4'

/**
 * Opens the microphone and records until `stop`. The phone may first ask its user for permission: whoever no longer wants the recording
 * when the answer comes gets null, and the microphone is closed again at once.
 */
export async function recordSound(isStillWanted: () => boolean): Promise<SoundRecording | null> {
  const microphone = await navigator.mediaDevices.getUserMedia({ audio: true })
  const release = () => {
    for (const track of microphone.getTracks()) track.stop()
  }
  if (!isStillWanted()) {
    release()
    return null
  }
  try {
    return startRecorder(microphone, release)
  } catch (error) {
    release()
    throw error
  }
}

function startRecorder(microphone: MediaStream, release: () => void): SoundRecording {
  const mimeType = MediaRecorder.isTypeSupported(PREFERRED_TYPE) ? PREFERRED_TYPE : undefined
  const recorder = new MediaRecorder(microphone, { mimeType })
  const pieces: Blob[] = []
  recorder.ondataavailable = ({ data }) => void (data.size > 0 && pieces.push(data))
  // Also when the phone takes the microphone away, for a call.
  const ended = new Promise<Blob | null>((resolve) => {
    recorder.onstop = () => {
      release()
      const sound = new Blob(pieces, { type: recorder.mimeType || mimeType || 'audio/webm' })
      resolve(sound.size > 0 ? sound : null)
    }
  })
  recorder.start()
  return {
    stop() {
      if (recorder.state !== 'inactive') recorder.stop()
      return ended
    },
  }
}
