import { useEffect, useState } from 'react'
import { asBlob, type HeldFile } from '#/core/files/heldFile'

/** A picture that was just taken, or the address of a stored one. */
export type Picture = HeldFile | string

/** An address that an `img` can show; a new picture gets one for as long as it is on the screen. */
export function usePictureUrl(picture: Picture): string | undefined {
  const [url, setUrl] = useState<string>()
  useEffect(() => {
    if (typeof picture === 'string') return setUrl(picture)
    const address = URL.createObjectURL(asBlob(picture))
    setUrl(address)
    return () => URL.revokeObjectURL(address)
  }, [picture])
  return url
}
