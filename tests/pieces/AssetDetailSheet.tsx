import { useState } from 'react'
import { AssetDetailSheet as Sheet } from '#/branches/AssetDetailSheet'

export function AssetDetailSheet() {
  const [open, setOpen] = useState(true)
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Jami qoldiq
      </button>
      <Sheet open={open} onOpenChange={setOpen} />
    </>
  )
}
