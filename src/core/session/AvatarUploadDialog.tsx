import { Camera } from 'lucide-react'
import { type ComponentType, Suspense, useEffect, useState } from 'react'
import type { CropperProps } from 'react-easy-crop'
import { asBlob, type HeldFile, holdFile } from '#/core/files/heldFile'
import type { Area } from '#/core/files/shrinkImage'
import { hapticSuccess } from '#/core/haptics'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button, buttonClasses } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { lazyDialog } from '#/core/ui/lazyDialog'
import { Skeleton } from '#/core/ui/Skeleton'
import { notify, showError } from '#/core/ui/toast'
import { type AvatarChange, type AvatarResult, saveAvatar } from './saveAvatar'

// It has defaults for the properties that its type asks for.
const Cropper = lazyDialog(async () => (await import('react-easy-crop')).default as ComponentType<Partial<CropperProps>>)

type AvatarUploadDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** The id of the profile. */
  employeeId: string
  /** The id of the account. */
  userId: string
  employeeName: string
  currentAvatarUrl: string | null | undefined
  onAvatarChanged: (url: string, type: string) => void
}

/** Lets a new picture be chosen for a person, and stores it. */
export function AvatarUploadDialog({ open, onOpenChange, ...person }: AvatarUploadDialogProps) {
  const { save, isSaving } = useSaveOnce(saveAvatar)
  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <PictureForm {...person} save={save} isSaving={isSaving} onSaved={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  )
}

type PictureFormProps = Omit<AvatarUploadDialogProps, 'open' | 'onOpenChange'> & {
  save: (change: AvatarChange) => Promise<AvatarResult | undefined>
  isSaving: boolean
  onSaved: () => void
}

function PictureForm({ employeeId, userId, employeeName, currentAvatarUrl, onAvatarChanged, save, isSaving, onSaved }: PictureFormProps) {
  /** Null while it is read, which takes seconds for a photo that still lies in a cloud. */
  const [file, setFile] = useState<HeldFile | null>()
  const isChosen = file !== undefined
  const [area, setArea] = useState<Area>()

  async function choose(chosen: File | undefined) {
    if (!chosen) return
    if (!chosen.type.startsWith('image/')) return showError('Faqat rasm fayl (PNG, JPG, WEBP)')
    setArea(undefined)
    setFile(null) // or the former one could be saved in its place
    await holdFile(chosen).then(setFile, refuse)
  }

  async function submit() {
    if (!file || !area) return
    const result = await save({ profileId: employeeId, userId, file, area })
    if (!result) return
    if (!result.ok) return showError(result.error)
    hapticSuccess()
    notify.success('Rasm yangilandi')
    onAvatarChanged(result.url, result.type)
    onSaved()
  }

  function refuse() {
    setFile(undefined)
    showError("Rasmni ochib bo'lmadi")
  }

  return (
    <>
      <DialogHeader>
        <DialogTitle>Profil rasmi</DialogTitle>
        <DialogDescription>{employeeName}</DialogDescription>
      </DialogHeader>
      {isChosen ? (
        <PictureCropper file={file} onAreaChange={setArea} onError={refuse} />
      ) : (
        <EmployeeAvatar name={employeeName} avatarUrl={currentAvatarUrl} size="xl" className="mx-auto" />
      )}
      <DialogFooter>
        <PictureButton label={isChosen ? 'Boshqa rasm' : 'Rasm tanlash'} isMain={!isChosen} disabled={isSaving} onChoose={choose} />
        {isChosen && (
          <Button busy={isSaving} disabled={!area} onClick={submit}>
            Saqlash
          </Button>
        )}
      </DialogFooter>
    </>
  )
}

/** The phone offers its camera and its gallery. */
function PictureButton(props: { label: string; isMain: boolean; disabled: boolean; onChoose: (file: File | undefined) => void }) {
  return (
    <label
      aria-disabled={props.disabled || undefined}
      className={buttonClasses({ variant: props.isMain ? 'primary' : 'outline' }, 'cursor-pointer focus-within:outline-2')}
    >
      <Camera aria-hidden />
      {props.label}
      <input
        type="file"
        accept="image/*"
        className="sr-only"
        disabled={props.disabled}
        onChange={(event) => {
          props.onChoose(event.target.files?.[0])
          event.target.value = '' // the same picture may be chosen again
        }}
      />
    </label>
  )
}

type PictureCropperProps = { file: HeldFile | null; onAreaChange: (area: Area) => void; onError: () => void }

/** Moved with one finger, sized with two or with the slider. */
function PictureCropper({ file, onAreaChange, onError }: PictureCropperProps) {
  const [url, setUrl] = useState<string>()
  const [crop, setCrop] = useState({ x: 0, y: 0 })
  const [zoom, setZoom] = useState(1)

  useEffect(() => {
    if (!file) return setUrl(undefined)
    const address = URL.createObjectURL(asBlob(file))
    setUrl(address)
    setCrop({ x: 0, y: 0 })
    setZoom(1)
    return () => URL.revokeObjectURL(address)
  }, [file])

  return (
    <div className="grid gap-3">
      <div className="relative h-72 overflow-hidden rounded-card bg-ink">
        <Suspense fallback={<Skeleton className="size-full" />}>
          {url && (
            <Cropper
              image={url}
              aspect={1}
              cropShape="round"
              showGrid={false}
              crop={crop}
              zoom={zoom}
              onCropChange={setCrop}
              onZoomChange={setZoom}
              onCropComplete={(_, pixels) => onAreaChange(pixels)}
              mediaProps={{ onError }}
            />
          )}
        </Suspense>
      </div>
      <input
        type="range"
        aria-label="Kattalashtirish"
        className="h-11 w-full accent-primary"
        min={1}
        max={3}
        step={0.05}
        value={zoom}
        onChange={(event) => setZoom(Number(event.target.value))}
      />
    </div>
  )
}
