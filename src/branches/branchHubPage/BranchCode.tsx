import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Download, Printer, RefreshCw } from 'lucide-react'
import { saveFile } from '#/core/files/saveFile'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { getPharmacyName } from '#/core/session/pharmacy'
import { resolveLogoUrl, usePharmacyLogo } from '#/core/session/pharmacyLogo'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Loaded } from '#/core/ui/Loaded'
import { Skeleton } from '#/core/ui/Skeleton'
import { notify, showError } from '#/core/ui/toast'
import { uuid } from '#/core/uuid'
import { showDocument } from '#/device/showDocument'
import { publicBranchLink } from '../customers/customerRelations'
import { renderBranchCard } from './branchCard'
import { branchCodeQuery, publicIdQuery, replacePublicId } from './publicInfo'

type BranchCodeProps = { branchId: string; nom: string; displayName: string }

/** The card with the branch's QR code. Printed codes stay on walls for years, so none is shown that may be out of use. */
export function BranchCode({ branchId, nom, displayName }: BranchCodeProps) {
  const publicId = useQuery(publicIdQuery(branchId))
  const { replace, isReplacing } = useReplaceCode(branchId)
  const waiting = <Skeleton className="h-96 rounded-field" />
  return (
    <Card className="grid gap-4">
      <h2>Filial QR kodi</h2>
      {isReplacing ? (
        waiting
      ) : (
        <Loaded query={publicId} waiting={waiting}>
          {(id) => id && <CodeCard publicId={id} nom={nom} displayName={displayName} />}
        </Loaded>
      )}
      {/* It asks nothing, so it keeps away from what is pressed every day. */}
      <Button variant="outline" busy={isReplacing} onClick={() => void replace()} className="mt-6 text-destructive">
        <RefreshCw aria-hidden /> Qayta yaratish
      </Button>
    </Card>
  )
}

function useReplaceCode(branchId: string) {
  const client = useQueryClient()
  const { queryKey } = publicIdQuery(branchId)
  const { save, isSaving } = useSaveOnce(async (publicId: string) => {
    await replacePublicId(branchId, publicId)
    // Whatever it answered: what is stored now tells whether the code is the new one.
    await client.resetQueries({ queryKey })
    return { ok: client.getQueryData(queryKey) === publicId }
  })

  async function replace() {
    const result = await save(uuid().replaceAll('-', ''))
    if (result?.ok) notify.success('Yangi QR yaratildi. Eski QR ishlamaydi.')
    else if (result) showError('QR qayta yaratilmadi')
  }
  return { replace, isReplacing: isSaving }
}

function CodeCard({ publicId, nom, displayName }: { publicId: string; nom: string; displayName: string }) {
  const { data: code } = useQuery(branchCodeQuery(publicId))
  const logo = resolveLogoUrl(usePharmacyLogo().data)
  const pharmacy = getPharmacyName()

  function download(image: string) {
    const data = image.slice(image.indexOf(',') + 1)
    void saveFile({ filename: `VOLMIRA-QR-${nom}.png`, data, mimeType: 'image/png', isBase64: true })
  }
  function print(image: string) {
    showDocument(renderBranchCard({ logo, pharmacy, branch: nom, code: image }), {
      fileName: `QR-${nom}`,
      width: 480,
      height: 680,
      printAfter: 300,
    })
  }

  return (
    <>
      <div className="grid justify-items-center gap-2 rounded-card border bg-white p-5 text-center text-black wrap-anywhere">
        <img src={logo} alt="" className="h-14 w-14 object-contain" />
        <p className="font-bold">{pharmacy.toUpperCase()}</p>
        <p>{displayName}</p>
        {code ? <img src={code} alt="QR kod" className="size-60 max-w-full" /> : <span className="size-60" />}
        <p className="font-semibold">Fikringiz biz uchun muhim ❤️</p>
      </div>
      <p className="select-text text-center text-ink-2 text-sm wrap-anywhere">{publicBranchLink(publicId)}</p>
      <div className="grid grid-cols-2 gap-2.5 *:px-2">
        <Button variant="quiet" disabled={!code} onClick={() => code && download(code)}>
          <Download aria-hidden /> Yuklab olish
        </Button>
        <Button variant="quiet" disabled={!code} onClick={() => code && print(code)}>
          <Printer aria-hidden /> Chop etish
        </Button>
      </div>
    </>
  )
}
