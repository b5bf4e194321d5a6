/*
 * Shows the stored picture through a signed address and falls back to an icon while there is no
 * address or the picture fails to load.
 */
import { useQuery } from '@tanstack/react-query'
import { Building2 } from 'lucide-react'
import { useState } from 'react'
import { signedUrlQuery } from '#/core/files/signedUrl'

export const coverUrlQuery = (stored: string | null) => signedUrlQuery('branch-images', stored)

/** Fills its frame: the picture of the branch, or a sign in its place. */
export function BranchCover({ stored }: { stored: string | null }) {
  const { data: url } = useQuery(coverUrlQuery(stored))
  // Holds the address that failed, not a flag, so a new address is tried again.
  const [failedUrl, setFailedUrl] = useState<string>()
  if (url && url !== failedUrl) return <img src={url} alt="" className="size-full object-cover" onError={() => setFailedUrl(url)} />
  return (
    <span className="grid size-full place-items-center">
      <Building2 aria-hidden className="size-9 max-h-1/2" />
    </span>
  )
}
