/*
 * Draws two groups of tiles for quick sales: four key figures, and the best branch, manager,
 * seller and campaign. Neither component fetches or keeps state; they recompute from the lists in
 * their props at every render, through srogFigures and srogBest, and show sums through
 * formatBonus. The viewer's role decides only what the fourth key tile shows, while his id picks
 * the sales that count as his own. In the second group the ids found become names through the maps
 * the caller passes in.
 */
import { type LucideIcon, Package, PackageCheck, Percent, Store, Trophy, UserRound, UsersRound, Wallet } from 'lucide-react'
import type { NamesById } from '#/core/query/referenceData'
import { Figure } from '#/core/ui/Figure'
import { StatCard } from '#/core/ui/StatCard'
import { formatBonus } from '../bonusFigures'
import type { SrogSale } from './srogCampaign'
import type { SrogData, SrogNames } from './srogData'
import { type Best, type SrogViewer, srogBest, srogFigures } from './srogFigures'

/**
 * The keys are the words a tile may give as `color`, the values what StatCard receives. `as const`
 * keeps the values literal, and SrogStatTileProps derives its `color` from the keys, so a new
 * colour has to be entered here first.
 */
const COLORS = { orange: 'warning', emerald: 'success', amber: 'gold', violet: 'violet', sky: 'primary' } as const

type SrogStatTileProps = { icon: LucideIcon; label: string; value: string; color: keyof typeof COLORS; detail?: string }

function SrogStatTile({ icon, label, value, color, detail }: SrogStatTileProps) {
  return (
    <StatCard title={label} value={value} icon={icon} color={COLORS[color]} className="[&>.stat-card-figure]:mt-auto">
      {detail && <span className="text-ink-3 text-xs">{detail}</span>}
    </StatCard>
  )
}

type SrogTilesProps = { all: SrogData; view: SrogData; viewer: SrogViewer }

/** The key figures of what the filters leave. */
export function SrogTiles({ all, view, viewer }: SrogTilesProps) {
  // Both lists have the same type, so swapping them would still compile: the tiles would then
  // ignore the filters, and the user's own bonus would follow them.
  const figures = srogFigures(view, all, viewer.userId)
  return (
    <div className="tiles lg:tiles-4">
      <SrogStatTile
        icon={Package}
        label="Faol kampaniyalar qoldig‘i"
        value={formatBonus(figures.remaining)}
        detail={`${figures.activeCount} faol kampaniya`}
        color="orange"
      />
      <SrogStatTile
        icon={Wallet}
        label="Jami sotilgan"
        value={formatBonus(figures.sold)}
        detail={`Umumiy: ${formatBonus(figures.total)}`}
        color="emerald"
      />
      <SrogStatTile icon={Percent} label="Berilgan bonuslar" value={formatBonus(figures.bonus)} color="amber" />
      {viewer.role === 'xodim' ? (
        <SrogStatTile
          icon={Trophy}
          label="Mening bonusim"
          value={formatBonus(figures.ownBonus)}
          detail={`${formatBonus(figures.ownSold)} sotilgan`}
          color="violet"
        />
      ) : (
        <SrogStatTile icon={PackageCheck} label="Tugagan kampaniyalar" value={String(figures.completedCount)} color="sky" />
      )}
    </div>
  )
}

function SrogTopTile({ icon: Icon, label, name, amount }: { icon: LucideIcon; label: string; name: string; amount: number }) {
  // Below `lg` the tiles stand two by two: odd ones get a line on the right, and the first two
  // none on top. From `lg` on they form one row, with a line after each tile but the last.
  return (
    <div className="min-w-0 border-t px-4 py-3 odd:border-r lg:border-r lg:border-t-0 lg:last:border-r-0 max-lg:[&:nth-child(-n+2)]:border-t-0">
      <p className="flex justify-between gap-2 text-ink-3 text-xs">
        {label}
        <Icon aria-hidden className="size-4.5 shrink-0 text-gold-ink" />
      </p>
      <p className="mt-0.5 font-semibold wrap-anywhere">{name}</p>
      <Figure value={`${formatBonus(amount)} so'm`} size="row" className="text-ink-2" />
    </div>
  )
}

type SrogTopTilesProps = {
  sales: readonly SrogSale[]
  /**
   * Taken from the parameter of srogBest, so a change of what that function needs of a branch
   * reaches this prop too.
   */
  branches: Parameters<typeof srogBest>[1]
  names: SrogNames
}

/** Who and what has sold most. */
export function SrogTopTiles({ sales, branches, names }: SrogTopTilesProps) {
  const top = srogBest(sales, branches)
  // A null id, as srogBest gives when there is nothing to compare, finds no name and shows a dash
  // beside the amount 0. An id missing from `known` shows the dash too, but keeps its amount.
  const tile = (icon: LucideIcon, label: string, { id, amount }: Best, known: NamesById) => (
    <SrogTopTile icon={icon} label={label} name={known.get(id ?? '') ?? '—'} amount={amount} />
  )
  return (
    <div className="card grid grid-cols-2 p-0 lg:grid-cols-4">
      {tile(Store, 'Eng yaxshi filial', top.branch, names.branches)}
      {tile(UsersRound, 'Eng yaxshi menejer', top.manager, names.staff)}
      {tile(UserRound, 'Eng yaxshi xodim', top.seller, names.staff)}
      {tile(Trophy, "Eng ko'p sotilgan kampaniya", top.campaign, names.campaigns)}
    </div>
  )
}
