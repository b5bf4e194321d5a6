export type SoundRecording = {
  /** Ends it and answers what was recorded; null when there was no sound. */
  stop(): Promise<Blob | null>
  /** The same, for whoever waits. It also ends when the phone takes the microphone away, for a call. */
  ended: Promise<Blob | null>
}

export const canRecordSound = (): boolean => Boolean(navigator.mediaDevices?.getUserMedia) && 'MediaRecorder' in globalThis

/**
 * Opens the microphone. The phone may first ask its user for permission: whoever no longer wants it when the answer comes gets null, and
 * the microphone is closed again at once.
 */
export async function openMicrophone(
  isStillWanted: () => boolean,
  audio: MediaTrackConstraints | true = true,
): Promise<MediaStream | null> {
  const microphone = await navigator.mediaDevices.getUserMedia({ audio })
  if (isStillWanted()) return microphone
  closeMicrophone(microphone)
  return null
}

export function closeMicrophone(microphone: MediaStream): void {
  for (const track of microphone.getTracks()) track.stop()
}

/** Opens the microphone and records until `stop`. */
export async function recordSound(isStillWanted: () => boolean): Promise<SoundRecording | null> {
  const microphone = await openMicrophone(isStillWanted)
  return microphone && recordMicrophone(microphone, ['audio/mp4'])
}

/** Records in the first of the types that the phone can write, else in its own, and closes the microphone after it. */
export function recordMicrophone(microphone: MediaStream, types: string[], sliceMs?: number): SoundRecording {
  try {
    return startRecorder(microphone, types, sliceMs)
  } catch (error) {
    closeMicrophone(microphone)
    throw error
  }
}

function startRecorder(microphone: MediaStream, types: string[], sliceMs?: number): SoundRecording {
  const mimeType = types.find((type) => MediaRecorder.isTypeSupported(type))
  const recorder = new MediaRecorder(microphone, { mimeType })
  const pieces: Blob[] = []
  recorder.ondataavailable = ({ data }) => void (data.size > 0 && pieces.push(data))
  const ended = new Promise<Blob | null>((resolve) => {
    recorder.onstop = () => {
      closeMicrophone(microphone)
      const sound = new Blob(pieces, { type: recorder.mimeType || mimeType || 'audio/webm' })
      resolve(sound.size > 0 ? sound : null)
    }
  })
  recorder.start(sliceMs)
  return {
    stop() {
      if (recorder.state !== 'inactive') recorder.stop()
      return ended
    },
    ended,
  }
}
