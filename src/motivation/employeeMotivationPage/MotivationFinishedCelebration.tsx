import { Trophy, X } from 'lucide-react'
import * as Primitive from 'radix-ui/dialog'
import { useEffect, useEffectEvent } from 'react'
import { hapticSuccess } from '#/core/haptics'
import { Button, buttonClasses } from '#/core/ui/Button'
import { throwConfetti } from '#/core/ui/confetti'
import { Figure } from '#/core/ui/Figure'
import { returnFocus } from '#/core/ui/returnFocus'
import { formatBonus } from '../bonusFigures'

const GOLD_PAPER = ['#fbbf24', '#f59e0b', '#fde68a', '#ffffff']
const SHOWN_MS = 6000

type MotivationFinishedCelebrationProps = { open: boolean; onClose: () => void; medicineName: string; bonusEarned: number }

/** For whoever sells the last unit of a campaign. It closes itself. */
export function MotivationFinishedCelebration({ open, onClose, medicineName, bonusEarned }: MotivationFinishedCelebrationProps) {
  const close = useEffectEvent(onClose)
  useEffect(() => {
    if (!open) return
    hapticSuccess()
    throwConfetti(GOLD_PAPER, 1.1)
    const timer = setTimeout(close, SHOWN_MS)
    return () => clearTimeout(timer)
  }, [open])

  return (
    <Primitive.Root open={open} onOpenChange={(next) => !next && onClose()}>
      <Primitive.Portal>
        <Primitive.Overlay className="fixed inset-0 z-60 grid animate-fade-in grid-cols-1 place-items-center overflow-y-auto bg-ink/60 p-6 backdrop-blur-sm data-[state=closed]:animate-fade-out">
          <Primitive.Content
            aria-describedby={undefined}
            onOpenAutoFocus={returnFocus.remember}
            onCloseAutoFocus={returnFocus.giveBack}
            className="grid w-full max-w-sm grid-cols-1 justify-items-center gap-3 rounded-sheet bg-surface p-6 text-center shadow-raised outline-none"
          >
            <span className="grid size-16 place-items-center rounded-full bg-gold-soft text-gold-ink">
              <Trophy aria-hidden className="size-8" />
            </span>
            <p className="font-semibold text-gold-ink text-sm">Motiv yakunlandi</p>
            <Primitive.Title className="text-2xl font-bold">🎉 Tabriklaymiz!</Primitive.Title>
            <p className="wrap-anywhere">
              Siz <strong>{medicineName}</strong> motivining oxirgi mahsulotini sotdingiz.
            </p>
            {bonusEarned > 0 && (
              <div className="w-full rounded-field bg-success-soft px-4 py-3 text-success">
                <p className="text-sm">Sizning bonusingiz</p>
                <Figure value={`+${formatBonus(bonusEarned)} so'm`} size="hero" />
              </div>
            )}
            <p className="text-ink-3 text-sm">🏆 Bonusli mahsulot to'liq sotib bo'lindi va arxivga ko'chirildi.</p>
            <Button className="mt-1 w-full" onClick={onClose}>
              Davom etish
            </Button>
            <Primitive.Close
              aria-label="Yopish"
              className={buttonClasses({ size: 'icon' }, 'fixed! top-[calc(0.75rem+env(safe-area-inset-top))] right-3 bg-ink/70')}
            >
              <X aria-hidden />
            </Primitive.Close>
          </Primitive.Content>
        </Primitive.Overlay>
      </Primitive.Portal>
    </Primitive.Root>
  )
}
