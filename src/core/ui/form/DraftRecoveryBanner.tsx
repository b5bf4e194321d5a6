import { TriangleAlert } from 'lucide-react'
import { Button } from '#/core/ui/Button'
import { Notice } from '#/core/ui/Notice'
import type { FormDraft } from './useFormDraft'

type DraftRecoveryBannerProps = {
  draft: FormDraft
  onRecover: () => void
  /** The labels of fields whose choice is not offered any more. */
  lost?: readonly (string | false)[]
  /** The branch on whose till the entry goes without a new choice. */
  bookedOn?: string
}

/** Offers what was typed earlier and never saved. Once it is taken up, it names what could not come back. */
export function DraftRecoveryBanner({ draft, onRecover, lost = [], bookedOn }: DraftRecoveryBannerProps) {
  const names = lost.filter(Boolean).join(', ')
  if (!draft.hasDraft) {
    if (!draft.isTakenUp || !names) return null
    return (
      <Notice tone="warning" icon={TriangleAlert} title={`Tiklanmadi: ${names}`}>
        Avval tanlangani bu yerda yo'q. {bookedOn && `Endi «${bookedOn}» kassasiga yoziladi. `}Saqlashdan oldin tekshiring.
      </Notice>
    )
  }
  return (
    <Notice
      title="Saqlanmagan ma'lumot topildi"
      action={
        <div className="flex flex-wrap gap-2">
          <Button size="small" variant="outline" onClick={draft.discardDraft}>
            O'chirish
          </Button>
          <Button size="small" onClick={onRecover}>
            Davom ettirish
          </Button>
        </div>
      }
    >
      Davom ettirasizmi yoki o'chirasizmi?
    </Notice>
  )
}
