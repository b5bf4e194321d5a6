import { useQuery } from '@tanstack/react-query'
import { Pill } from 'lucide-react'
import { useState } from 'react'
import { classes } from '#/core/ui/classes'
import { campaignPictureQuery } from './campaignPicture'

type MotivationImageProps = {
  /** As the campaign holds it. */
  stored: string | null
  /** What it shows, for screen readers; left out where the name stands beside it. */
  alt?: string
  /** Its size. */
  className: string
}

/** The picture of a campaign's medicine, a sign where there is none. Until the picture is here, its place stays empty. */
export function MotivationImage({ stored, alt = '', className }: MotivationImageProps) {
  const { data: url } = useQuery(campaignPictureQuery(stored))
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
      {!stored && <Pill className="size-1/2" />}
    </span>
  )
}
