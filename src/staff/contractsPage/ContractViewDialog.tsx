import { useQuery } from '@tanstack/react-query'
import { Download, ExternalLink } from 'lucide-react'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { saveFile } from '#/core/files/saveFile'
import { signedUrlQuery } from '#/core/files/signedUrl'
import { joinReads } from '#/core/query/joinReads'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { EmptyState } from '#/core/ui/EmptyState'
import { Loaded } from '#/core/ui/Loaded'
import { toast } from '#/core/ui/toast'
import { openExternal } from '#/device/openExternal'
import type { ContractDialogProps } from './contractDialog'
import type { ListedContract } from './contracts'

/** The document that both sides have signed. */
export function ContractViewDialog({ open, onOpenChange, contract }: ContractDialogProps) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="sm:max-w-3xl">
        <DialogHeader>
          <DialogTitle className="wrap-anywhere">Shartnoma — {contract.employee_name}</DialogTitle>
        </DialogHeader>
        {contract.jpg_url ? <SignedDocument contract={contract} /> : <EmptyState title="Hujjat hali yaratilmagan." />}
      </DialogContent>
    </Dialog>
  )
}

const DOWNLOAD_MS = 60_000

/** Browsers name a file from another address as they like, so it is fetched first. */
async function download({ url, filename }: { url: string; filename: string }): Promise<{ ok: boolean }> {
  try {
    const answer = await withTimeout(fetch(url), DOWNLOAD_MS)
    if (!answer.ok) throw new Error("Faylni yuklab bo'lmadi")
    const data = await withTimeout(answer.blob(), DOWNLOAD_MS)
    return { ok: await saveFile({ filename, data, mimeType: data.type }) }
  } catch (error) {
    toast({ title: 'Xato', description: toFriendlyError(error), destructive: true })
    return { ok: false }
  }
}

function SignedDocument({ contract }: { contract: ListedContract }) {
  const links = joinReads({
    jpg: useQuery(signedUrlQuery('contracts', contract.jpg_url)),
    pdf: useQuery(signedUrlQuery('contracts', contract.pdf_url)),
  })
  const { save, isSaving } = useSaveOnce(download)
  const name = `shartnoma_${contract.employee_name}`
  return (
    <Loaded query={links}>
      {({ jpg, pdf }) => (
        <>
          <img src={jpg ?? ''} alt="Shartnoma" width={794} height={1123} className="h-auto w-full border" />
          <DialogFooter>
            {pdf && (
              <>
                <Button size="small" variant="quiet" onClick={() => openExternal(pdf)}>
                  <ExternalLink aria-hidden /> PDF ochish
                </Button>
                <Button size="small" disabled={isSaving} onClick={() => save({ url: pdf, filename: `${name}.pdf` })}>
                  <Download aria-hidden /> PDF yuklab olish
                </Button>
              </>
            )}
            <Button size="small" variant="outline" disabled={isSaving} onClick={() => jpg && save({ url: jpg, filename: `${name}.jpg` })}>
              <Download aria-hidden /> JPG yuklab olish
            </Button>
          </DialogFooter>
        </>
      )}
    </Loaded>
  )
}
