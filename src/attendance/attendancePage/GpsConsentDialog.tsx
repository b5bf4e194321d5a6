import { MapPin } from 'lucide-react'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'

const ANSWERS = [
  ['Nima yig‘iladi:', 'faqat «Keldim» va «Ketdim» oralig‘ida telefoningiz joylashuvi.'],
  ['Nima uchun:', 'davomat va ish vaqtini to‘g‘ri hisoblash uchun.'],
  ['Kim ko‘radi:', 'direktor va filialingiz menejeri.'],
  ['Qancha saqlanadi:', 'joylashuv nuqtalari 90 kun, keyin o‘chiriladi (faqat kunlik jamlama qoladi).'],
]

type GpsConsentDialogProps = { open: boolean; onCancel: () => void; onAccept: () => void }

/** Asked once, before somebody's position is used for the first time. The page closes it. */
export function GpsConsentDialog({ open, onCancel, onAccept }: GpsConsentDialogProps) {
  return (
    <Dialog open={open} onOpenChange={(next) => !next && onCancel()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>
            <MapPin aria-hidden className="mr-2 inline size-5 text-primary" />
            Joylashuvdan foydalanish
          </DialogTitle>
        </DialogHeader>
        <div className="mt-3 grid gap-2.5">
          {ANSWERS.map(([question, answer]) => (
            <p key={question}>
              <b>{question}</b> {answer}
            </p>
          ))}
          <p className="flex items-center gap-1.5 text-ink-3 text-sm">
            <MapPin aria-hidden className="size-4 shrink-0" />
            Rozilik bermasangiz «Keldim» ishlamaydi.
          </p>
        </div>
        <DialogFooter>
          <Button variant="quiet" onClick={onCancel}>
            Bekor qilish
          </Button>
          <Button onClick={onAccept}>Roziman</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
