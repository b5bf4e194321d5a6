import { closeMicrophone, openMicrophone, recordMicrophone } from '#/core/soundRecorder'
import { publishMicLevel } from './micLevel'

/** The first that the phone can write. */
const TYPES = ['audio/webm;codecs=opus', 'audio/webm', 'audio/mp4', 'audio/ogg;codecs=opus', 'audio/ogg']
const SLICE_MS = 250
/** Nobody asks anything in less. */
const SHORTEST_MS = 1000
const SMALLEST_BYTES = 2000

type QuestionRecording = {
  /** The director has said all: `clip` follows. */
  stop(): void
  /** Nobody wants it any more. */
  cancel(): void
  /** What was said; null when that was too short. */
  clip: Promise<Blob | null>
}

/** Records a question for the server to recognise. A failure carries the text that the director reads. */
export async function recordQuestion(isStillWanted: () => boolean): Promise<QuestionRecording | null> {
  const microphone = await openMicrophone(isStillWanted, { echoCancellation: true, noiseSuppression: true }).catch((cause) => {
    throw new Error(describeRefusal(cause), { cause })
  })
  if (!microphone) return null
  try {
    const recording = recordMicrophone(microphone, TYPES, SLICE_MS)
    const startedAt = performance.now()
    const endMeter = meterLevel(microphone)
    return {
      stop: () => void recording.stop(),
      cancel() {
        endMeter()
        closeMicrophone(microphone)
      },
      clip: recording.ended.then((sound) => {
        endMeter()
        if (!sound || sound.size < SMALLEST_BYTES || performance.now() - startedAt < SHORTEST_MS) return null
        return sound.slice(0, sound.size, sound.type.split(';')[0])
      }),
    }
  } catch (cause) {
    closeMicrophone(microphone)
    throw new Error("Ovoz yozishni boshlab bo'lmadi. Savolni yozib yuboring.", { cause })
  }
}

export const MICROPHONE_REFUSED =
  'Mikrofonga ruxsat berilmadi. Telefon sozlamalarida ilovaga mikrofon ruxsatini yoqing yoki savolni yozib yuboring.'

function describeRefusal(error: unknown): string {
  const name = error instanceof Error ? error.name : ''
  if (name === 'NotAllowedError' || name === 'SecurityError') return MICROPHONE_REFUSED
  if (name === 'NotFoundError') return 'Mikrofon topilmadi. Savolni yozib yuboring.'
  if (name === 'NotReadableError') return "Mikrofon boshqa ilova tomonidan band. Uni yopib, qayta urinib ko'ring."
  return "Mikrofonni ishga tushirib bo'lmadi. Savolni yozib yuboring."
}

/** Publishes with every frame how loud it is, until the returned function is called. */
function meterLevel(microphone: MediaStream): () => void {
  const context = new AudioContext()
  if (context.state === 'suspended') void context.resume().catch(() => {})
  const analyser = new AnalyserNode(context, { fftSize: 512, smoothingTimeConstant: 0.6 })
  context.createMediaStreamSource(microphone).connect(analyser)
  const wave = new Uint8Array(analyser.fftSize)
  let level = 0
  const measure = () => {
    analyser.getByteTimeDomainData(wave)
    const loudness = Math.sqrt(wave.reduce((sum, byte) => sum + ((byte - 128) / 128) ** 2, 0) / wave.length)
    level = level * 0.7 + Math.min(1, loudness * 4) * 0.3
    publishMicLevel(level)
    frame = requestAnimationFrame(measure)
  }
  let frame = requestAnimationFrame(measure)
  return () => {
    cancelAnimationFrame(frame)
    void context.close().catch(() => {}) // closed already
    publishMicLevel(0)
  }
}
