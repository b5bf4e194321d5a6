import { ImageUp, Trash2 } from 'lucide-react'
import { useRef } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { resolveLogoUrl, usePharmacyLogo } from '#/core/session/pharmacyLogo'
import { usePharmacyLogoUpload } from '#/core/session/pharmacyLogoUpload'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { notify } from '#/core/ui/toast'

export function PharmacyLogoCard() {
  const { data: logo } = usePharmacyLogo()
  const { upload, remove } = usePharmacyLogoUpload()
  const picker = useRef<HTMLInputElement>(null)
  /** A file takes the logo's place; without one the logo goes. */
  const { save: change, isSaving } = useSaveOnce(async (file: File | null) => {
    try {
      await (file ? upload(file) : remove())
      notify.success(file ? 'Logotip yangilandi' : 'Logotip olib tashlandi')
      return { ok: true }
    } catch (error) {
      notify.error(toFriendlyError(error))
      return { ok: false }
    }
  })

  return (
    <Card className="grid gap-3">
      <h2 className="text-lg">Logotip</h2>
      <div className="flex items-center gap-4">
        <span className="grid size-24 shrink-0 place-items-center overflow-hidden rounded-field border p-1.5">
          <img src={resolveLogoUrl(logo)} alt="Logotip" className="max-h-full max-w-full object-contain" />
        </span>
        <p className="min-w-0 text-ink-3 text-sm">
          Menyu tepasida, kirish ekranida, QR plakatda va shartnomalarda chiqadi. Kvadrat, shaffof fonli PNG eng chiroyli ko'rinadi.
        </p>
      </div>
      <input
        ref={picker}
        type="file"
        accept="image/png,image/jpeg,image/webp"
        hidden
        onChange={(event) => {
          const [file] = event.target.files ?? []
          event.target.value = '' // the same file may be chosen again
          if (file) void change(file)
        }}
      />
      <div className="flex flex-wrap gap-2 *:flex-auto md:*:flex-none">
        <Button variant="outline" disabled={isSaving} onClick={() => picker.current?.click()}>
          <ImageUp aria-hidden /> {logo ? 'Almashtirish' : 'Logotip yuklash'}
        </Button>
        {logo && (
          <Button variant="outline" className="text-destructive" disabled={isSaving} onClick={() => void change(null)}>
            <Trash2 aria-hidden /> Olib tashlash
          </Button>
        )}
      </div>
    </Card>
  )
}
