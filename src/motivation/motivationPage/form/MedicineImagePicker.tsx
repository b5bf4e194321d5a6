import { Camera, Check, Images, type LucideIcon, Ratio } from 'lucide-react'
import { type DragEvent, type ReactNode, useState } from 'react'
import { Button, buttonClasses } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Spinner } from '#/core/ui/Spinner'
import { notify } from '#/core/ui/toast'
import { usePictureUrl } from '#/core/ui/usePictureUrl'
import { useIsMobile } from '#/core/viewport'
import { MotivationImage } from '../../campaigns/MotivationImage'
import { cropToSquareWebp, type MedicinePicture } from './cropToSquareWebp'

const ACCEPTED = ['image/jpeg', 'image/jpg', 'image/png', 'image/webp']
const MAX_BYTES = 10 * 1024 * 1024

type MedicineImagePickerProps = {
  picture: MedicinePicture | null
  /** The picture that the campaign has already; it can be replaced. */
  stored?: string | null
  disabled: boolean
  onChange: (picture: MedicinePicture | null) => void
}

/** Takes the picture of a medicine and cuts out its middle. */
export function MedicineImagePicker({ picture, stored = null, disabled, onChange }: MedicineImagePickerProps) {
  const isMobile = useIsMobile()
  const [isWorking, setIsWorking] = useState(false)
  const [isOver, setIsOver] = useState(false)
  const isBusy = disabled || isWorking

  async function take(file: File | undefined) {
    if (!file || isBusy) return
    if (!ACCEPTED.includes(file.type)) return notify.error('Faqat JPG, PNG yoki WEBP')
    if (file.size > MAX_BYTES) return notify.error("Rasm 10MB dan kichik bo'lsin")
    setIsWorking(true)
    try {
      onChange(await cropToSquareWebp(file))
    } catch {
      notify.error('Rasmni qayta ishlashda xatolik')
    } finally {
      setIsWorking(false)
    }
  }

  const drop = {
    onDragOver(event: DragEvent) {
      event.preventDefault()
      setIsOver(true)
    },
    onDragLeave: () => setIsOver(false),
    onDrop(event: DragEvent) {
      event.preventDefault()
      setIsOver(false)
      void take(event.dataTransfer.files[0])
    },
  }

  return (
    <div className="grid gap-2">
      <div
        {...drop}
        className={classes(
          'grid min-h-24 place-items-center rounded-card border border-dashed p-3 transition-colors',
          isOver ? 'border-primary bg-primary-soft' : 'border-edge',
        )}
      >
        {isWorking ? (
          <Spinner label="Optimallashtirilmoqda..." />
        ) : picture ? (
          <Preview picture={picture} disabled={disabled} onRemove={() => onChange(null)} />
        ) : stored ? (
          <MotivationImage stored={stored} className="size-24" />
        ) : (
          <PictureChooser disabled={isBusy} onChoose={take} className="grid w-full cursor-pointer gap-0.5 py-2 text-center">
            <span className="font-semibold">💊 Dori rasmi yuklash</span>
            <span className="text-ink-3 text-sm">PNG, JPG, WEBP • max 10MB</span>
            {!isMobile && <span className="text-ink-3 text-sm">Sudrab tashlang yoki bosing</span>}
          </PictureChooser>
        )}
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <PictureButton icon={Images} label="Galereya" disabled={isBusy} onChoose={take} />
        {isMobile && <PictureButton icon={Camera} label="Kamera" disabled={isBusy} onChoose={take} isCamera />}
        {!isMobile && <p className="text-ink-3 text-sm">Avtomatik kvadrat kesish · WEBP siqish</p>}
      </div>
    </div>
  )
}

function Preview({ picture, disabled, onRemove }: { picture: MedicinePicture; disabled: boolean; onRemove: () => void }) {
  const url = usePictureUrl(picture)
  return (
    <div className="flex w-full flex-wrap items-center gap-3">
      {url && <img src={url} alt="Dori" className="size-24 rounded-xl object-cover" />}
      <div className="min-w-0 flex-1 basis-36 text-ink-3 text-sm">
        <p className="flex items-center gap-1.5">
          <Ratio aria-hidden className="size-4 shrink-0" /> 1:1 · {Math.round(picture.bytes.byteLength / 1024)}KB
        </p>
        <p className="flex items-center gap-1.5 text-success">
          <Check aria-hidden className="size-4 shrink-0" /> Optimallashtirildi
        </p>
        <Button variant="link" size="small" disabled={disabled} onClick={onRemove} className="-ml-2 text-destructive">
          O'chirish
        </Button>
      </div>
    </div>
  )
}

type PictureChooserProps = {
  disabled: boolean
  onChoose: (file: File | undefined) => void
  isCamera?: boolean
  className?: string
  children: ReactNode
}

function PictureChooser({ disabled, onChoose, isCamera, className, children }: PictureChooserProps) {
  return (
    <label aria-disabled={disabled || undefined} className={classes('rounded-field focus-within:outline-2', className)}>
      {children}
      <input
        type="file"
        accept={isCamera ? 'image/*' : 'image/jpeg,image/png,image/webp'}
        capture={isCamera && 'environment'}
        disabled={disabled}
        className="sr-only"
        onChange={(event) => {
          onChoose(event.target.files?.[0])
          event.target.value = '' // the same picture may be chosen again
        }}
      />
    </label>
  )
}

function PictureButton({ icon: Icon, label, ...chooser }: { icon: LucideIcon; label: string } & Omit<PictureChooserProps, 'children'>) {
  return (
    <PictureChooser {...chooser} className={buttonClasses({ variant: 'outline', size: 'small' }, 'flex-1 cursor-pointer md:flex-none')}>
      <Icon aria-hidden /> {label}
    </PictureChooser>
  )
}
