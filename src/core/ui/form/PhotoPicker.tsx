import { Camera, Images, type LucideIcon, X } from 'lucide-react'
import { useState } from 'react'
import { messageOf } from '#/core/backend/requests'
import type { HeldFile } from '#/core/files/heldFile'
import { shrinkPhoto } from '#/core/files/shrinkImage'
import { classes } from '#/core/ui/classes'
import { ImageViewer } from '#/core/ui/ImageViewer'
import { Spinner } from '#/core/ui/Spinner'
import { showError } from '#/core/ui/toast'
import { type Picture, usePictureUrl } from '#/core/ui/usePictureUrl'
import { type FieldLinks, useFieldLinks } from './fieldContext'

type PhotoPickerProps = {
  /** New pictures, and addresses of stored ones. */
  pictures: readonly Picture[]
  onChange: (pictures: Picture[]) => void
  /** How many there may be. */
  max?: number
  /** What the pictures show, for screen readers. */
  label?: string
  /** What becomes of a chosen file before it is kept. It fails with a text for the user. */
  shrink?: (file: File) => Promise<HeldFile>
  /** How far the new pictures are, while the form saves and after it failed. */
  upload?: 'running' | 'failed'
}

/** Takes pictures with the camera or from the gallery, shows them, and lets them be taken out again. The form uploads them. */
export function PhotoPicker({ pictures, onChange, max = 1, label = 'Rasm', shrink = shrinkPhoto, upload }: PhotoPickerProps) {
  const { id, ...links } = useFieldLinks({})
  const [isShrinking, setIsShrinking] = useState(false)
  const [opened, setOpened] = useState<Picture>()
  const isUploading = upload === 'running'
  const isFull = pictures.length >= max

  async function add(files: File[]) {
    setIsShrinking(true)
    const added: HeldFile[] = []
    // One after the other: a large photo takes much of a small phone's memory.
    for (const file of files.slice(0, max - pictures.length)) {
      try {
        added.push(await shrink(file))
      } catch (error) {
        showError(messageOf(error))
      }
    }
    setIsShrinking(false)
    onChange([...pictures, ...added])
  }

  return (
    <div className="grid grid-cols-[repeat(3,minmax(0,6rem))] gap-2">
      {!isFull && !isShrinking && (
        <>
          <AddTile icon={Camera} label="Kamera" links={links} capture disabled={isUploading} onChoose={add} />
          <AddTile icon={Images} label="Galereya" links={{ id, ...links }} multiple={max > 1} disabled={isUploading} onChoose={add} />
        </>
      )}
      {isShrinking && (
        <span className="photo-tile">
          <Spinner />
        </span>
      )}
      {pictures.map((picture, index) => (
        <PictureTile
          // biome-ignore lint/suspicious/noArrayIndexKey: a new picture has nothing else to be known by
          key={index}
          picture={picture}
          label={label}
          upload={typeof picture === 'string' ? undefined : upload}
          onOpen={() => setOpened(picture)}
          onRemove={isShrinking || isUploading ? undefined : () => onChange(pictures.toSpliced(index, 1))}
        />
      ))}
      <ImageViewer picture={opened} label={label} onClose={() => setOpened(undefined)} />
    </div>
  )
}

type AddTileProps = {
  icon: LucideIcon
  label: string
  links: FieldLinks
  /** Opens the camera at once: inside the application the gallery does not offer it. */
  capture?: boolean
  multiple?: boolean
  disabled: boolean
  onChoose: (files: File[]) => void
}

function AddTile({ icon: Icon, label, links, capture, multiple, disabled, onChoose }: AddTileProps) {
  return (
    <label className="photo-tile cursor-pointer border-ink-3 border-dashed text-primary focus-within:outline-2 has-disabled:opacity-50 has-aria-invalid:border-destructive">
      <Icon aria-hidden />
      <span className="font-medium text-sm">{label}</span>
      <input
        {...links}
        type="file"
        accept="image/*"
        capture={capture && 'environment'}
        multiple={multiple}
        disabled={disabled}
        className="sr-only"
        onChange={(event) => {
          const files = [...(event.target.files ?? [])]
          event.target.value = '' // the same picture may be chosen again
          if (files.length > 0) onChoose(files)
        }}
      />
    </label>
  )
}

type PictureTileProps = { picture: Picture; label: string; upload: PhotoPickerProps['upload']; onOpen: () => void; onRemove?: () => void }

function PictureTile({ picture, label, upload, onOpen, onRemove }: PictureTileProps) {
  const url = usePictureUrl(picture)
  return (
    <div className={classes('photo-tile relative', upload === 'failed' && 'border-destructive')}>
      <button type="button" aria-label={`${label}: ochish`} onClick={onOpen} className="size-full">
        {url && <img src={url} alt="" className="size-full object-cover" />}
      </button>
      {upload === 'running' && (
        <span className="absolute inset-0 grid place-items-center bg-ink/45 text-white">
          <Spinner />
        </span>
      )}
      {upload === 'failed' && <span className="absolute inset-x-0 bottom-0 bg-destructive text-center text-white text-xs">Yuklanmadi</span>}
      {onRemove && (
        <button
          type="button"
          aria-label="Rasmni o'chirish"
          onClick={onRemove}
          className="absolute top-0 right-0 grid size-11 place-items-start justify-end p-1"
        >
          <span className="grid size-6 place-items-center rounded-full bg-ink/70 text-white">
            <X aria-hidden size={16} />
          </span>
        </button>
      )}
    </div>
  )
}
