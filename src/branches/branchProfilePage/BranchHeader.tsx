import { useQuery, useQueryClient } from '@tanstack/react-query'
import { ImageUp, RefreshCw, Star } from 'lucide-react'
import { useRef } from 'react'
import { formatDateDmy, formatDateTime } from '#/core/days'
import { toAmount } from '#/core/money'
import { formatUzPhone } from '#/core/phone'
import { refreshHeads } from '#/core/query/queryKeys'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { ActionRow } from '#/core/ui/ActionRow'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { PageHeader } from '#/core/ui/PageHeader'
import { notify, showError } from '#/core/ui/toast'
import type { Branch } from '../branchCards'
import { BranchCover, coverUrlQuery } from '../cover/BranchCover'
import { scoreTone } from './profileFigures'
import { branchManagerQuery, branchProfileQuery } from './profileQueries'
import { recomputeRating, storeCover } from './profileWrites'

const SCORE_INKS = { success: 'text-success', warning: 'text-warning', destructive: 'text-destructive' }

export function BranchHeader({ branch }: { branch: Branch }) {
  const { nom, is_active, created_at, image_url, rating_score, rating_updated_at } = branch
  const { data: manager, isPending } = useQuery(branchManagerQuery(branch))
  const picker = useRef<HTMLInputElement>(null)
  const { uploadCover, isUploading, updateRating, isRating } = useBranchActions(branch.id)
  return (
    <>
      <PageHeader
        onBack="/branches"
        backLabel="Filiallar"
        title={nom}
        detail={`Yaratilgan: ${formatDateDmy(created_at) || '—'}`}
        action={<Badge tone={is_active ? 'success' : 'neutral'}>{is_active ? 'Aktiv' : 'Arxiv'}</Badge>}
      />
      <ActionRow
        actions={[
          { label: 'Rasm', icon: ImageUp, busy: isUploading, onClick: () => picker.current?.click() },
          { label: 'Reyting', icon: RefreshCw, busy: isRating, onClick: () => void updateRating() },
        ]}
      />
      <input
        ref={picker}
        type="file"
        accept="image/*"
        aria-label="Filial rasmi"
        tabIndex={-1}
        className="sr-only"
        onChange={(event) => {
          const [file] = event.target.files ?? []
          event.target.value = '' // the same picture may be chosen again
          if (file) void uploadCover(file)
        }}
      />
      <Card className="overflow-hidden p-0">
        <div className={classes('bg-primary-soft text-primary', image_url ? 'h-32' : 'h-12')}>
          <BranchCover stored={image_url} />
        </div>
        <div className="flex flex-wrap items-center gap-3 p-4">
          <EmployeeAvatar name={manager?.ism ?? '?'} avatarUrl={manager?.avatar_url} />
          <div className="min-w-min flex-1">
            <p className="text-ink-3 text-xs">Menejer</p>
            <p className="font-semibold wrap-break-word">{manager?.ism ?? (isPending ? '…' : 'Tayinlanmagan')}</p>
            {manager?.telefon && <p className="amount text-ink-2 text-sm">📞 {formatUzPhone(manager.telefon) || manager.telefon}</p>}
          </div>
          <div className="ml-auto min-w-min max-w-24 shrink-0 text-right">
            <p
              className={classes(
                'flex items-center justify-end gap-1 font-bold text-lg',
                rating_updated_at ? SCORE_INKS[scoreTone(rating_score)] : 'text-ink-3',
              )}
            >
              <Star aria-label="Reyting" className="size-4.5 fill-current" />
              {toAmount(rating_score).toFixed(1)}
            </p>
            <p className="text-ink-3 text-xs">{shortMoment(rating_updated_at) || 'hali hisoblanmagan'}</p>
          </div>
        </div>
      </Card>
    </>
  )
}

/** "31.12 09:05" */
const shortMoment = (moment: string | null) => formatDateTime(moment).replace(/\.\d{4}/, '')

function useBranchActions(id: string) {
  const client = useQueryClient()
  const cover = useSaveOnce((file: File) => storeCover(id, file))
  const rating = useSaveOnce((branchId: string) => recomputeRating(branchId))

  async function showAgain() {
    void refreshHeads(client, 'branches')
    await client.invalidateQueries({ queryKey: branchProfileQuery(id).queryKey })
  }

  async function uploadCover(file: File) {
    const result = await cover.save(file)
    if (!result) return
    if (!result.ok) return showError(result.error)
    // The new picture may lie at the place of the old one: only a new address makes the browser fetch it.
    void client.resetQueries({ queryKey: coverUrlQuery(result.path).queryKey })
    notify.success('Rasm yuklandi')
    void showAgain()
  }

  async function updateRating() {
    const result = await rating.save(id)
    if (!result) return
    if (!result.ok) return showError(result.error)
    notify.success(`Reyting yangilandi: ${result.score}`)
    void showAgain()
  }

  return { uploadCover, isUploading: cover.isSaving, updateRating, isRating: rating.isSaving }
}
