import { useQuery } from '@tanstack/react-query'
import { Check, Image, type LucideIcon, Mic, Send } from 'lucide-react'
import { useState } from 'react'
import { hapticTap } from '#/core/haptics'
import { getPharmacyName } from '#/core/session/pharmacy'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { type ShareFile, shareWithFiles, voiceFileMeta } from '#/device/share'
import { DebtPhoto, DebtVoice } from '../attachments/DebtAttachments'
import { downloadDebtAttachment } from '../attachments/debtFiles'

type AttachmentShareStepsProps = { text: string; name: string; photoPath: string | null; voicePath: string | null }
type StepState = 'idle' | 'busy' | 'done' | 'error'

// Browsers share only soon after a tap, and Safari copies only at once. So a file is read beforehand, and its button waits for it.
const fileQuery = (path: string | null) => ({
  queryKey: ['debtFile', path],
  queryFn: async () => (path && (await downloadDebtAttachment(path))) || null,
  enabled: path !== null,
  staleTime: Number.POSITIVE_INFINITY,
})

/** Messengers take a text with a picture, or a recording, but not all at once: so they go one after the other. */
export function AttachmentShareSteps({ text, name, photoPath, voicePath }: AttachmentShareStepsProps) {
  const [states, setStates] = useState<{ text: StepState; voice: StepState }>({ text: 'idle', voice: 'idle' })
  const [error, setError] = useState('')
  const photo = useQuery(fileQuery(photoPath))
  const voice = useQuery(fileQuery(voicePath))

  async function run(step: keyof typeof states, work: () => Promise<string | undefined>) {
    const set = (state: StepState) => setStates((current) => ({ ...current, [step]: state }))
    hapticTap()
    set('busy')
    setError('')
    const failure = await work()
    set(failure ? 'error' : 'done')
    if (failure) setError(`${failure} yuklanmadi — internetni tekshirib, qayta urining`)
  }

  async function share(content: string, files: ShareFile[]) {
    await shareWithFiles({ title: getPharmacyName(), text: content, files })
  }
  async function shareText() {
    if (!photoPath) return void (await share(text, []))
    const blob = photo.data ?? (await photo.refetch()).data
    if (!blob) return 'Rasm'
    await share(text, [{ blob, name: 'qarz-rasm.jpg', mime: blob.type || 'image/jpeg' }])
  }
  async function shareVoice() {
    const blob = voice.data ?? (await voice.refetch()).data
    if (!blob || !voicePath) return 'Ovozli xabar'
    const { ext, mime } = voiceFileMeta(voicePath, blob.type)
    await share(`🎤 Ovozli tasdiq — ${name}`, [{ blob, name: `ovozli-tasdiq.${ext}`, mime }])
  }

  const isTextDone = states.text === 'done'
  return (
    <div className="grid gap-2">
      <DebtPhoto path={photoPath} label="Qarz rasmi" />
      <DebtVoice path={voicePath} />
      <Step
        number={1}
        icon={photoPath ? Image : Send}
        title={photoPath ? 'Matn + rasm' : 'Matn'}
        hint="Chatni tanlang — rasm ostida matn chiqadi"
        state={photo.isFetching ? 'busy' : states.text}
        isNext={!isTextDone}
        onShare={() => run('text', shareText)}
      />
      {voicePath && (
        <Step
          number={2}
          icon={Mic}
          title="Ovozli tasdiq"
          hint={isTextDone ? "Endi xuddi o'sha chatni tanlang" : "1-qadamdan keyin, o'sha chatga"}
          state={voice.isFetching ? 'busy' : states.voice}
          isNext={isTextDone && states.voice !== 'done'}
          onShare={() => run('voice', shareVoice)}
        />
      )}
      {error && (
        <p role="alert" className="font-medium text-destructive text-sm">
          {error}
        </p>
      )}
    </div>
  )
}

type StepProps = {
  number: number
  icon: LucideIcon
  title: string
  hint: string
  state: StepState
  /** The one to do now. */
  isNext: boolean
  onShare: () => void
}

function Step({ number, icon: Icon, title, hint, state, isNext, onShare }: StepProps) {
  const isDone = state === 'done'
  return (
    <div
      className={classes(
        'flex flex-wrap items-center gap-x-3 gap-y-2 rounded-field border p-2.5',
        isNext && 'border-primary bg-primary-soft',
      )}
    >
      <span
        className={classes(
          'grid size-7 shrink-0 place-items-center rounded-full font-bold text-sm',
          isDone ? 'tone-success' : 'bg-surface text-ink-2',
        )}
      >
        {isDone ? <Check aria-hidden size={16} /> : number}
      </span>
      <div className="min-w-0 flex-[1_1_8rem]">
        <p className="font-semibold">{title}</p>
        <p className="text-ink-3 text-sm">{isDone ? "Yuborildi ✓ — kerak bo'lsa qayta yuboring" : hint}</p>
      </div>
      <Button variant={isNext ? 'primary' : 'outline'} size="small" busy={state === 'busy'} onClick={onShare} className="ml-auto">
        {isDone ? (
          'Qayta'
        ) : (
          <>
            <Icon aria-hidden /> Yuborish
          </>
        )}
      </Button>
    </div>
  )
}
