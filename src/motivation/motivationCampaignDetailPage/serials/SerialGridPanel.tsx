/*
 * Draws the numbered units of a campaign as a grid of tiles with counts above it, followed by the
 * refused attempts and a dialog with the history of one unit. The units are read once and passed
 * down to the counts and the grid. A click on a tile puts its unit into the panel's state, which
 * opens the dialog; closing clears it. Long lists start short and are cut into blocks, so that the
 * browser can skip those out of sight.
 */
import { useQuery } from '@tanstack/react-query'
import { ChevronDown, ChevronUp, Hash } from 'lucide-react'
import { useState, useTransition } from 'react'
import type { Database } from '#/core/backend/database'
import { formatDateTime } from '#/core/days'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { EmptyState } from '#/core/ui/EmptyState'
import { Loaded } from '#/core/ui/Loaded'
import { formatBonus } from '../../bonusFigures'
import type { MotivationCampaign } from '../../campaign'
import { useSellers } from '../../campaigns/useSellers'
import { FraudAttempts } from './FraudAttempts'
import { SerialHistoryDialog } from './SerialHistoryDialog'
import { serialsQuery } from './serialQueries'

type MotivationSerial = Database['public']['Tables']['motivation_serials']['Row']

/**
 * A list of exactly this length gets no button, as nothing is hidden.
 */
const SHOWN_AT_FIRST = 50

type SerialGridPanelProps = {
  campaign: MotivationCampaign
  /** Units that came back, as the page counts them. */
  returnedCount: number
}

/** Every unit of a campaign by its number, and the refused attempts to sell one. */
export function SerialGridPanel({ campaign, returnedCount }: SerialGridPanelProps) {
  const serials = useQuery(serialsQuery(campaign.id))
  // The unit whose history is open; undefined means that the dialog is closed.
  const [opened, setOpened] = useState<MotivationSerial>()
  return (
    <>
      <Card className="grid gap-3">
        <h2>
          <Hash aria-hidden className="mr-1.5 inline size-5 -translate-y-0.5 text-primary" />
          Motiv raqamlari
        </h2>
        <Loaded query={serials}>
          {({ units, movedOut }) => (
            <>
              <SerialCounts units={units} total={campaign.total_quantity} returned={returnedCount} movedOut={movedOut} />
              {units.length === 0 ? <EmptyState title="Raqamlar yaratilmagan" /> : <SerialGrid units={units} onOpen={setOpened} />}
            </>
          )}
        </Loaded>
      </Card>
      <FraudAttempts campaignId={campaign.id} />
      <SerialHistoryDialog
        unit={opened}
        onClose={() => setOpened(undefined)}
        medicineName={campaign.medicine_name}
        bonusPerUnit={campaign.bonus_per_unit}
      />
    </>
  )
}

/**
 * The counts, the tile colours and the tooltips share this test, so they agree on what is sold.
 */
const isSold = ({ status }: MotivationSerial) => status === 'sold'

type SerialCountsProps = { units: readonly MotivationSerial[]; total: number; returned: number; movedOut: number }

/**
 * The total is the campaign's own quantity, while free and sold are counted from the units read,
 * so the two needn't add up to it. Returned and moved units get a badge just when there are some.
 */
function SerialCounts({ units, total, returned, movedOut }: SerialCountsProps) {
  // Whatever isn't sold counts as free: 200 units with 30 sold leave 170.
  const sold = units.filter(isSold).length
  return (
    <p className="flex flex-wrap gap-1.5">
      <Badge>Jami: {formatBonus(total)}</Badge>
      <Badge>Bo'sh: {formatBonus(units.length - sold)}</Badge>
      <Badge tone="gold">Sotildi: {formatBonus(sold)}</Badge>
      {returned > 0 && <Badge tone="warning">Qaytarildi: {formatBonus(returned)}</Badge>}
      {movedOut > 0 && <Badge tone="primary">Transfer: {formatBonus(movedOut)}</Badge>}
    </p>
  )
}

type SerialGridProps = { units: readonly MotivationSerial[]; onOpen: (unit: MotivationSerial) => void }

/** Fills whole rows on every screen. */
const BLOCK = 60

/**
 * Cuts the units in order into blocks of 60 with a shorter last one: 130 units give 60, 60 and 10.
 * No units give no blocks.
 */
const blocksOf = (units: readonly MotivationSerial[]) =>
  Array.from({ length: Math.ceil(units.length / BLOCK) }, (_, block) => units.slice(block * BLOCK, (block + 1) * BLOCK))

function SerialGrid({ units, onOpen }: SerialGridProps) {
  const sellerOf = useSellers()
  const [showsAll, setShowsAll] = useState(false)
  // Unfolding runs as a transition: the old grid stays usable while the new one is prepared, and
  // `isDrawing` marks the button as busy.
  const [isDrawing, startDrawing] = useTransition()
  // The list is shortened before it is cut, so the folded grid is a single block of 50. Blocks are
  // keyed by their first unit, so this one is kept and grows to 60 when the list unfolds.
  const blocks = blocksOf(showsAll ? units : units.slice(0, SHOWN_AT_FIRST))
  return (
    <>
      <div className="grid gap-1.5">
        {blocks.map((block) => (
          <SerialBlock key={block[0]?.id} units={block} sellerOf={sellerOf} onOpen={onOpen} />
        ))}
      </div>
      {units.length > SHOWN_AT_FIRST && (
        // Thousands of numbers must not hold up the finger.
        <Button variant="outline" busy={isDrawing} onClick={() => startDrawing(() => setShowsAll(!showsAll))}>
          {showsAll ? (
            <>
              <ChevronUp aria-hidden /> Yopish
            </>
          ) : (
            <>
              <ChevronDown aria-hidden /> Barchasini ko'rsatish ({units.length})
            </>
          )}
        </Button>
      )}
    </>
  )
}

/**
 * The block lays out 6, 10 or 15 columns by screen width. All three divide 60, so a full block has
 * 10, 6 or 4 whole rows and the next one joins on without a gap.
 */
function SerialBlock({ units, sellerOf, onOpen }: SerialGridProps & { sellerOf: ReturnType<typeof useSellers> }) {
  // Just full blocks may be skipped while out of sight, as the height reserved for them is an
  // estimate for 60 tiles and would be far too tall for a short last block.
  const isFull = units.length === BLOCK
  return (
    <div
      className={classes(
        'grid grid-cols-6 gap-1.5 sm:grid-cols-10 lg:grid-cols-15',
        isFull && '[contain-intrinsic-height:auto_34rem] [content-visibility:auto]', // out of sight it is not drawn
      )}
    >
      {units.map((unit) => (
        <button
          key={unit.id}
          type="button"
          title={describeUnit(unit, sellerOf(unit.sold_by).name)}
          onClick={() => onOpen(unit)}
          className={classes('grid aspect-square min-h-11 w-full place-items-center rounded-lg border text-sm', tileLook(unit))}
        >
          {unit.serial_no}
        </button>
      ))}
    </div>
  )
}

/**
 * Free units stay pale; sold ones are bold, grey if they are legacy and gold otherwise.
 */
function tileLook(unit: MotivationSerial): string {
  if (!isSold(unit)) return 'text-ink-2'
  return unit.is_legacy ? 'border-edge bg-line font-bold text-ink-2' : 'border-gold bg-gold-soft font-bold text-gold-ink'
}

/**
 * A free unit's text invites to see its history. For a sold one the parts are number, seller and
 * time, where a legacy unit says so in place of the seller; empty parts are dropped together with
 * their separator.
 */
function describeUnit(unit: MotivationSerial, seller: string): string {
  if (!isSold(unit)) return `№${unit.serial_no} · Bo'sh — tarixni ko'rish`
  return [`№${unit.serial_no}`, unit.is_legacy ? 'Legacy' : seller, formatDateTime(unit.sold_at)].filter(Boolean).join(' · ')
}
