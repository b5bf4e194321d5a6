import { useQuery } from '@tanstack/react-query'
import { Pill } from 'lucide-react'
import { useState } from 'react'
import { classes } from '#/core/ui/classes'
import { campaignPictureQuery } from './campaignPicture'

type PictureLook = {
  /** What it shows, for screen readers; left out where the name stands beside it. */
  alt?: string
  /** Its size. */
  className: string
}

type MotivationImageProps = PictureLook & {
  /** As the campaign holds it. */
  stored: string | null
}

/** The picture of a campaign's medicine, a sign where there is none. Until the picture is here, its place stays empty. */
export function MotivationImage({ stored, ...look }: MotivationImageProps) {
  const { data: url } = useQuery(campaignPictureQuery(stored))
  return <MedicinePicture url={url} isExpected={Boolean(stored)} {...look} />
}

type MedicinePictureProps = PictureLook & { url: string | null | undefined; isExpected?: boolean }

/** The same from an address that is known already. */
export function MedicinePicture({ url, isExpected, alt = '', className }: MedicinePictureProps) {
  const [failedUrl, setFailedUrl] = useState<string>()
  const frame = classes('shrink-0 rounded-xl bg-sunken', className)
  if (url && url !== failedUrl) {
    return (
      <img
        src={url}
        alt={alt}
        loading="lazy"
        decoding="async"
        className={classes('object-cover', frame)}
        onError={() => setFailedUrl(url)}
      />
    )
  }
  return (
    <span aria-hidden className={classes('grid place-items-center text-ink-3', frame)}>
      {!isExpected && <Pill className="size-1/2" />}
    </span>
  )
}
