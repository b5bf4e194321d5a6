import { Button } from '#/core/ui/Button'
import { Notice } from '#/core/ui/Notice'

/** Offers what was typed earlier and never saved, while `useFormDraft` has a draft. */
export function DraftRecoveryBanner({ onRecover, onDiscard }: { onRecover: () => void; onDiscard: () => void }) {
  return (
    <Notice
      title="Saqlanmagan ma'lumot topildi"
      action={
        <div className="flex flex-wrap gap-2">
          <Button size="small" variant="outline" onClick={onDiscard}>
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
