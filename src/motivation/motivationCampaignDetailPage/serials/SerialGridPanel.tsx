import { useQuery } from '@tanstack/react-query'
import { ChevronDown, ChevronUp, Hash } from 'lucide-react'
import { useState } from 'react'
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

const SHOWN_AT_FIRST = 50

type SerialGridPanelProps = {
  campaign: MotivationCampaign
  /** Units that came back, as the page counts them. */
  returnedCount: number
}

/** Every unit of a campaign by its number, and the refused attempts to sell one. */
export function SerialGridPanel({ campaign, returnedCount }: SerialGridPanelProps) {
  const serials = useQuery(serialsQuery(campaign.id))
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

const isSold = ({ status }: MotivationSerial) => status === 'sold'

type SerialCountsProps = { units: readonly MotivationSerial[]; total: number; returned: number; movedOut: number }

function SerialCounts({ units, total, returned, movedOut }: SerialCountsProps) {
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

function SerialGrid({ units, onOpen }: { units: readonly MotivationSerial[]; onOpen: (unit: MotivationSerial) => void }) {
  const sellerOf = useSellers()
  const [showsAll, setShowsAll] = useState(false)

  function describe(unit: MotivationSerial): string {
    if (!isSold(unit)) return `№${unit.serial_no} · Bo'sh — tarixni ko'rish`
    const seller = unit.is_legacy ? 'Legacy' : sellerOf(unit.sold_by).name
    return [`№${unit.serial_no}`, seller, formatDateTime(unit.sold_at)].filter(Boolean).join(' · ')
  }

  return (
    <>
      <ul className="grid grid-cols-[repeat(auto-fill,minmax(2.75rem,1fr))] gap-1.5">
        {(showsAll ? units : units.slice(0, SHOWN_AT_FIRST)).map((unit) => (
          <li key={unit.id}>
            <button
              type="button"
              title={describe(unit)}
              onClick={() => onOpen(unit)}
              className={classes(
                'grid aspect-square w-full place-items-center rounded-lg border text-sm',
                !isSold(unit) && 'bg-surface text-ink-2',
                isSold(unit) && 'font-bold',
                isSold(unit) && (unit.is_legacy ? 'border-edge bg-line text-ink-2' : 'border-gold bg-gold-soft text-gold-ink'),
              )}
            >
              {unit.serial_no}
            </button>
          </li>
        ))}
      </ul>
      {units.length > SHOWN_AT_FIRST && (
        <Button variant="outline" onClick={() => setShowsAll(!showsAll)}>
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
