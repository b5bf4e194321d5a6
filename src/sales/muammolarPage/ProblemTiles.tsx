import {
  ArrowLeftRight,
  Banknote,
  CalendarX,
  ClipboardCheck,
  HandCoins,
  type LucideIcon,
  Receipt,
  ReceiptText,
  TrendingDown,
  Truck,
  Wallet,
} from 'lucide-react'
import { fmtSom, formatUz } from '#/core/numberFormat'
import { classes } from '#/core/ui/classes'
import type { MuammolarSummary } from '../useMuammolarSummary'

type Tile = {
  title: string
  icon: LucideIcon
  count: (summary: MuammolarSummary) => number | null | undefined
  /** What there is to say about the problems. */
  extra?: (summary: MuammolarSummary) => string
  /** The page where they are settled; the others are listed below. */
  path?: string
}

export const TILES = {
  shortage: {
    title: 'Kamomadli kunlar',
    icon: TrendingDown,
    count: (summary) => summary.kamomad_kunlar,
    extra: (summary) => fmtSom(summary.kamomad_summa),
  },
  actions: { title: 'Tasdiq kutayotganlar', icon: ClipboardCheck, count: (summary) => summary.tasdiq_kutmoqda },
  transfers: { title: 'Tasdiqlanmagan transferlar', icon: ArrowLeftRight, count: (summary) => summary.transferlar, path: '/transfers' },
  missing: { title: 'Savdo kiritilmagan kunlar', icon: CalendarX, count: (summary) => summary.savdosiz_kunlar },
  negative: { title: 'Ikkinchi kassa minusda', icon: Wallet, count: (summary) => summary.kassa_minus },
  debts: {
    title: 'Muddati o‘tgan mijoz qarzlari',
    icon: HandCoins,
    count: (summary) => summary.muddati_otgan_qarz_soni,
    extra: (summary) => `${formatUz(summary.muddati_otgan_qarz_filial ?? 0)} filial · ${fmtSom(summary.muddati_otgan_qarz_summa)}`,
  },
  inkassatsiya: {
    title: 'Inkassatsiya qilinmagan kunlar',
    icon: Banknote,
    count: (summary) => summary.inkassatsiya_kunlar ?? 0,
    extra: (summary) => fmtSom(summary.inkassatsiya_summa),
    path: '/cash-collections',
  },
  katta_tolov: { title: 'Katta to‘lovlar (50 mln+)', icon: Truck, count: (summary) => summary.katta_tolovlar ?? 0 },
  ochirilgan_tolov: { title: 'O‘chirilgan to‘lovlar', icon: ReceiptText, count: (summary) => summary.ochirilgan_tolovlar ?? 0 },
  ochirilgan_xarajat: { title: 'O‘chirilgan xarajatlar', icon: Receipt, count: (summary) => summary.ochirilgan_xarajatlar ?? 0 },
} satisfies Record<string, Tile>

export type TileKey = keyof typeof TILES

type ProblemTilesProps = {
  summary: MuammolarSummary | undefined
  isDirector: boolean
  selected: TileKey
  onSelect: (key: TileKey) => void
  onLeave: (path: string) => void
}

export function ProblemTiles({ summary, isDirector, selected, onSelect, onLeave }: ProblemTilesProps) {
  const shown = (Object.entries(TILES) as [TileKey, Tile][]).filter(([key]) => isDirector || key !== 'actions')
  return (
    <div className="tiles lg:tiles-5">
      {shown.map(([key, tile]) => (
        <ProblemTile
          key={key}
          tile={tile}
          summary={summary}
          isSelected={key === selected}
          onPress={() => (tile.path ? onLeave(tile.path) : onSelect(key))}
        />
      ))}
    </div>
  )
}

type ProblemTileProps = { tile: Tile; summary: MuammolarSummary | undefined; isSelected: boolean; onPress: () => void }

function ProblemTile({ tile, summary, isSelected, onPress }: ProblemTileProps) {
  const count = summary && tile.count(summary)
  const isAlarm = typeof count === 'number' && count > 0
  const isCalm = count === 0
  const extra = isCalm ? 'Muammo yo‘q' : isAlarm && summary && tile.extra?.(summary)
  const Icon = tile.icon
  return (
    <button
      type="button"
      aria-pressed={tile.path ? undefined : isSelected}
      onClick={onPress}
      className={classes(
        'card flex min-w-min flex-col px-3.5 py-2.5 text-left active:bg-sunken',
        isSelected && 'border-primary outline-1 outline-primary',
      )}
    >
      <span className="font-medium text-ink-2 text-xs">{tile.title}</span>
      <span
        className={classes(
          'mt-auto flex items-center justify-between gap-2 pt-0.5',
          isAlarm && 'text-destructive',
          isCalm && 'text-success',
        )}
      >
        <span className={classes('font-bold', isCalm ? 'text-base' : 'text-xl')}>{typeof count === 'number' ? formatUz(count) : '—'}</span>
        <Icon aria-hidden className="size-4.5 shrink-0" />
      </span>
      <span className="min-h-4 text-ink-3 text-xs">{extra}</span>
    </button>
  )
}
