import { useQuery } from '@tanstack/react-query'
import { Check, Image, type LucideIcon, Mic, Send } from 'lucide-react'
import { useState } from 'react'
import { asBlob, holdFile } from '#/core/files/heldFile'
import { hapticTap } from '#/core/haptics'
import { getPharmacyName } from '#/core/session/pharmacy'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { type ShareFile, shareWithFiles, voiceFileMeta } from '#/device/share'
import { DebtPhoto, DebtVoice } from '../attachments/DebtAttachments'
import { downloadDebtAttachment } from '../attachments/debtFiles'

type AttachmentShareStepsProps = { text: string; name: string; photoPath: string | null; voicePath: string | null }
type StepState = 'idle' | 'busy' | 'done'

// Browsers share only soon after a tap, and Safari copies only at once. So a file is read beforehand, and its button waits for it.
const fileQuery = (path: string | null) => ({
  queryKey: ['debtFile', path],
  queryFn: async () => {
    const file = path && (await downloadDebtAttachment(path))
    if (!file) throw new Error('The file could not be read')
    return holdFile(file)
  },
  enabled: path !== null,
  retry: false,
  staleTime: Number.POSITIVE_INFINITY,
})

/** Messengers take a text with a picture, or a recording, but not all at once: so they go one after the other. */
export function AttachmentShareSteps({ text, name, photoPath, voicePath }: AttachmentShareStepsProps) {
  const [states, setStates] = useState<{ text: StepState; voice: StepState }>({ text: 'idle', voice: 'idle' })
  const photo = useQuery(fileQuery(photoPath))
  const voice = useQuery(fileQuery(voicePath))
  const unread = (photo.isError && 'Rasm') || (voice.isError && 'Ovozli xabar')

  async function share(step: keyof typeof states, content: string, files: ShareFile[]) {
    const set = (state: StepState) => setStates((current) => ({ ...current, [step]: state }))
    set('busy')
    await shareWithFiles({ title: getPharmacyName(), text: content, files })
    set('done')
  }
  function shareText() {
    hapticTap()
    if (photo.isError) return void photo.refetch()
    const blob = photo.data && asBlob(photo.data)
    void share('text', text, blob ? [{ blob, name: 'qarz-rasm.jpg', mime: blob.type || 'image/jpeg' }] : [])
  }
  function shareVoice() {
    hapticTap()
    if (!voice.data || !voicePath) return void voice.refetch()
    const blob = asBlob(voice.data)
    const { ext, mime } = voiceFileMeta(voicePath, blob.type)
    void share('voice', `🎤 Ovozli tasdiq — ${name}`, [{ blob, name: `ovozli-tasdiq.${ext}`, mime }])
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
        onShare={shareText}
      />
      {voicePath && (
        <Step
          number={2}
          icon={Mic}
          title="Ovozli tasdiq"
          hint={isTextDone ? "Endi xuddi o'sha chatni tanlang" : "1-qadamdan keyin, o'sha chatga"}
          state={voice.isFetching ? 'busy' : states.voice}
          isNext={isTextDone && states.voice !== 'done'}
          onShare={shareVoice}
        />
      )}
      {unread && (
        <p role="alert" className="font-medium text-destructive text-sm">
          {unread} yuklanmadi — internetni tekshirib, qayta urining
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
