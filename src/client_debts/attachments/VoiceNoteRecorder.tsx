import { Mic, Pause, Play, Square, Trash2 } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { type HeldFile, holdFile } from '#/core/files/heldFile'
import { haptic } from '#/core/haptics'
import { recordSound, type SoundRecording } from '#/core/soundRecorder'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { notify } from '#/core/ui/toast'
import { usePictureUrl } from '#/core/ui/usePictureUrl'

const LONGEST_MS = 60_000
const TICK_MS = 100

type VoiceNoteRecorderProps = { value: HeldFile | undefined; onChange: (voice: HeldFile | undefined) => void; disabled?: boolean }

/** The client says that he owes. The button records as long as it is held; ask `canRecordSound` before showing it. */
export function VoiceNoteRecorder({ value, onChange, disabled }: VoiceNoteRecorderProps) {
  const { isRecording, elapsed, start, stop } = useHeldRecorder(onChange)
  if (value) return <RecordedNote voice={value} seconds={inSeconds(elapsed)} onRemove={() => onChange(undefined)} disabled={disabled} />
  return (
    <div className="flex items-center gap-3">
      <button
        type="button"
        aria-label="Ovoz yozish (bosib turing)"
        disabled={disabled}
        onPointerDown={(event) => {
          // A finger belongs to what it has touched first, and would never be seen to leave the button.
          event.currentTarget.releasePointerCapture(event.pointerId)
          void start()
        }}
        onPointerUp={stop}
        onPointerLeave={stop}
        onPointerCancel={stop}
        onKeyDown={(event) => {
          if (![' ', 'Enter'].includes(event.key)) return
          event.preventDefault()
          if (!event.repeat) void start()
        }}
        onKeyUp={stop}
        onBlur={stop}
        onContextMenu={(event) => event.preventDefault()}
        className={classes(
          'grid size-14 shrink-0 touch-none select-none place-items-center rounded-full text-white disabled:opacity-50',
          isRecording ? 'animate-breathe bg-destructive' : 'bg-primary',
        )}
      >
        {isRecording ? <Square aria-hidden className="size-5 fill-current" /> : <Mic aria-hidden />}
      </button>
      <span role="status" className="text-ink-3 text-sm">
        {isRecording ? 'Yozilmoqda… ' : 'Bosib turib ovoz yozing (ixtiyoriy)'}
        {/* A screen reader would read every tenth of a second into the recording. */}
        {isRecording && <span aria-hidden>{inSeconds(elapsed)}s / 60s</span>}
      </span>
    </div>
  )
}

const inSeconds = (ms: number) => (ms / 1000).toFixed(1)

function useHeldRecorder(onRecorded: (voice: HeldFile) => void) {
  const [isRecording, setIsRecording] = useState(false)
  const [elapsed, setElapsed] = useState(0)
  const isHeld = useRef(false)
  const recording = useRef<SoundRecording>(undefined)

  async function start() {
    if (isHeld.current || recording.current) return
    isHeld.current = true
    try {
      const opened = await recordSound(() => isHeld.current && !recording.current)
      if (!opened) return
      recording.current = opened
      setElapsed(0)
      setIsRecording(true)
      haptic('light')
    } catch (error) {
      isHeld.current = false
      notify.error(describeFailure(error))
    }
  }

  async function stop() {
    isHeld.current = false
    const running = recording.current
    recording.current = undefined
    setIsRecording(false)
    const voice = await running?.stop()
    if (voice) onRecorded(await holdFile(voice))
  }

  const tick = useEffectEvent(() => {
    const next = Math.min(elapsed + TICK_MS, LONGEST_MS)
    setElapsed(next)
    if (next === LONGEST_MS) void stop()
  })
  useEffect(() => {
    if (!isRecording) return
    const timer = setInterval(tick, TICK_MS)
    return () => clearInterval(timer)
  }, [isRecording])
  // A closed dialog must not listen on.
  useEffect(
    () => () => {
      isHeld.current = false
      void recording.current?.stop()
    },
    [],
  )
  return { isRecording, elapsed, start, stop }
}

function describeFailure(error: unknown): string {
  const name = error instanceof Error ? error.name : ''
  if (name === 'NotAllowedError' || name === 'SecurityError') {
    return 'Mikrofonga ruxsat berilmagan. Telefon sozlamalari → Ilovalar → Volmira → Ruxsatlar → Mikrofon'
  }
  return name === 'NotFoundError' ? 'Mikrofon topilmadi' : "Ovoz yozishni boshlab bo'lmadi"
}

type RecordedNoteProps = { voice: HeldFile; seconds: string; onRemove: () => void; disabled?: boolean }

function RecordedNote({ voice, seconds, onRemove, disabled }: RecordedNoteProps) {
  const player = useRef<HTMLAudioElement>(null)
  const [isPlaying, setIsPlaying] = useState(false)
  // An iPhone loads the note with the tap. In a pocket its address has died: a copy gets another one, for the next tap.
  const [sound, setSound] = useState(voice)
  const url = usePictureUrl(sound)
  function toggle() {
    if (isPlaying) return player.current?.pause()
    void player.current?.play().catch(() => {
      setIsPlaying(false)
      setSound({ ...voice })
    })
  }
  return (
    <div className="flex items-center gap-1 rounded-field border px-1">
      <Button variant="link" size="icon" aria-label="Eshitish" aria-pressed={isPlaying} onClick={toggle}>
        {isPlaying ? <Pause aria-hidden /> : <Play aria-hidden />}
      </Button>
      <span className="min-w-0 flex-1 text-sm">Ovozli xabar · {seconds}s</span>
      <Button variant="link" size="icon" aria-label="O'chirish" disabled={disabled} onClick={onRemove} className="text-destructive">
        <Trash2 aria-hidden />
      </Button>
      {/* biome-ignore lint/a11y/useMediaCaption: nobody writes down what a client says at the counter */}
      <audio ref={player} src={url} onPlay={() => setIsPlaying(true)} onPause={() => setIsPlaying(false)} className="hidden" />
    </div>
  )
}
