import { Star } from 'lucide-react'
import { classes } from '#/core/ui/classes'
import { fitText } from './fitText'
import type { QuickModule } from './quickModules'

const fitLabel = fitText(12)

type QuickModuleTileProps = { module: QuickModule; onOpen: () => void; isFavorite: boolean; onToggleFavorite: () => void }

export function QuickModuleTile({ module, onOpen, isFavorite, onToggleFavorite }: QuickModuleTileProps) {
  const { label, icon: Icon, color } = module
  return (
    <div className="group relative h-18.5 min-w-0">
      <button
        type="button"
        onClick={onOpen}
        className="flex size-full flex-col items-center justify-center gap-1.5 rounded-xl bg-page px-0.5 active:bg-sunken"
      >
        <Icon aria-hidden className={color} />
        <span ref={fitLabel} className="max-w-full overflow-hidden whitespace-nowrap font-medium text-xs">
          {label}
        </span>
      </button>
      {/* It leaves the module's sign and name free: what is opened all day must not become a favourite by mistake. */}
      <button
        type="button"
        aria-label={`${isFavorite ? 'Sevimlilardan olib tashlash' : "Sevimliga qo'shish"}: ${label}`}
        onClick={onToggleFavorite}
        className={classes(
          'absolute top-0 right-0 grid size-9 place-items-start justify-end p-1.5 transition-opacity',
          isFavorite
            ? 'text-gold'
            : 'text-ink-3 opacity-40 focus-visible:opacity-100 [@media(hover:hover)]:not-focus-visible:opacity-0 [@media(hover:hover)]:group-hover:opacity-40',
        )}
      >
        <Star aria-hidden className={classes('size-3.5', isFavorite && 'fill-current')} />
      </button>
    </div>
  )
}
