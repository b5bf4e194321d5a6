import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { formatDateTime } from '#/core/days'
import { signedUrlQuery } from '#/core/files/signedUrl'
import { ImageViewer } from '#/core/ui/ImageViewer'
import type { ClientDebt } from '../clientDebts'
import { DEBT_BUCKET } from './debtFiles'

/** The photos and voice notes of a client's debts. */
export function DebtAttachments({ debts }: { debts: readonly ClientDebt[] }) {
  const withFiles = debts.filter((debt) => debt.photo_url || debt.voice_url)
  if (withFiles.length === 0) return null
  return (
    <section className="grid gap-3">
      <h3 className="font-semibold">Ilovalar</h3>
      {withFiles.map((debt) => (
        <div key={debt.id} className="grid gap-2">
          <p className="text-ink-3 text-sm">{formatDateTime(debt.created_at)}</p>
          <DebtPhoto path={debt.photo_url} label="Qarz ilovasi rasmi" />
          <DebtVoice path={debt.voice_url} />
        </div>
      ))}
    </section>
  )
}

/** Nothing shows while there is no address for it. */
export function DebtPhoto({ path, label }: { path: string | null; label: string }) {
  const { data: url } = useQuery(signedUrlQuery(DEBT_BUCKET, path))
  const [isOpen, setIsOpen] = useState(false)
  if (!url) return null
  return (
    <>
      <button type="button" onClick={() => setIsOpen(true)} className="photo-tile w-24">
        <img src={url} alt={label} loading="lazy" className="size-full object-cover" />
      </button>
      <ImageViewer picture={isOpen ? url : null} label={label} onClose={() => setIsOpen(false)} />
    </>
  )
}

export function DebtVoice({ path }: { path: string | null }) {
  const { data: url } = useQuery(signedUrlQuery(DEBT_BUCKET, path))
  // biome-ignore lint/a11y/useMediaCaption: nobody writes down what a client says at the counter
  return url ? <audio controls src={url} preload="metadata" className="h-11 w-full" /> : null
}
