import { useState } from 'react'
import { classes } from '#/core/ui/classes'
import { Logo } from '#/core/ui/Logo'
import { getPharmacyName } from './pharmacy'

type PharmacyLogoProps = { url: string | null | undefined; size: number; className?: string }

/** The pharmacy's logo. Where there is none, or it cannot be fetched, as without a network, the product's stands in. */
export function PharmacyLogo({ url, size, className }: PharmacyLogoProps) {
  const [failedUrl, setFailedUrl] = useState<string>()
  if (!url || url === failedUrl) return <Logo size={size} />
  return (
    <img
      src={url}
      alt={getPharmacyName()}
      width={size}
      height={size}
      onError={() => setFailedUrl(url)}
      className={classes('shrink-0 object-contain', className)}
    />
  )
}
