import { CircleHelp, TriangleAlert } from 'lucide-react'
import { Dialog, DialogContent, DialogDescription, DialogTitle } from '#/core/ui/Dialog'
import type { ModuleGuide } from './moduleGuides'

type ModuleGuideDialogProps = { guide: ModuleGuide; open: boolean; onOpenChange: (open: boolean) => void }

export function ModuleGuideDialog({ guide, open, onOpenChange }: ModuleGuideDialogProps) {
  const { title, subtitle, steps, warning } = guide
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="max-sm:max-h-[calc(88dvh-1.5rem)]">
        <DialogTitle className="sr-only">{title} qo‘llanmasi</DialogTitle>
        <DialogDescription className="sr-only">Modul bo‘yicha qisqa foydalanish qo‘llanmasi</DialogDescription>
        <div className="flex items-start gap-3 pr-10">
          <span className="grid size-11 shrink-0 place-items-center rounded-xl bg-primary-soft text-primary">
            <CircleHelp aria-hidden />
          </span>
          <div className="min-w-0 wrap-anywhere">
            <p className="font-semibold text-primary text-xs">Qo‘llanma</p>
            <h2 className="text-xl">{title}</h2>
            {subtitle && <p className="text-ink-3 text-sm">{subtitle}</p>}
          </div>
        </div>
        {steps.length > 0 && (
          <ol className="grid gap-3">
            {steps.map(({ text }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the steps of a guide never move
              <li key={index} className="flex gap-3">
                <span aria-hidden className="grid size-6 shrink-0 place-items-center rounded-full bg-sunken font-bold text-sm">
                  {index + 1}
                </span>
                <span className="min-w-0 wrap-anywhere">{text}</span>
              </li>
            ))}
          </ol>
        )}
        {warning && (
          <div className="tone-warning flex gap-3 rounded-field p-3">
            <TriangleAlert aria-hidden className="mt-px size-5 shrink-0" />
            <div className="min-w-0 wrap-anywhere">
              <p className="font-semibold">Muhim</p>
              <p>{warning}</p>
            </div>
          </div>
        )}
        <p className="border-t pt-3 text-ink-3 text-sm">Yana savol bormi? Menejeringizga yoki rahbariyatga murojaat qiling.</p>
      </DialogContent>
    </Dialog>
  )
}
