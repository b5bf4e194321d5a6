import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { formatDateTime } from '#/core/days'
import { ListRow } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { ShowMoreButton } from '#/core/ui/ShowMoreButton'
import { useRenderLimit } from '#/core/ui/useRenderLimit'
import type { MotivationCampaign } from '../../campaign'
import { SerialHistoryDialog, type ShownUnit } from '../serials/SerialHistoryDialog'
import { soldUnitsQuery } from './payoutQueries'

type SoldUnitsProps = { campaign: MotivationCampaign; employeeId: string }

/** The numbers that an employee has sold; each leads to its history. */
export function SoldUnits({ campaign, employeeId }: SoldUnitsProps) {
  const units = useQuery(soldUnitsQuery(campaign.id, employeeId))
  const [opened, setOpened] = useState<ShownUnit>()
  const { visible, remaining, showMore } = useRenderLimit(units.data ?? [], 20)
  return (
    <div className="grid bg-page py-1">
      <Loaded query={units}>
        {(sold) =>
          sold.length === 0 ? (
            <p className="px-4 py-3 text-center text-ink-3">Sotilgan raqamlar yo'q</p>
          ) : (
            <>
              {visible.map((unit) => (
                <ListRow
                  key={unit.id}
                  title={`№${unit.serial_no}`}
                  detail={formatDateTime(unit.sold_at).replace(' ', ' · ')}
                  end={<span className="text-gold-ink text-sm">Sotilgan</span>}
                  onClick={() => setOpened(unit)}
                />
              ))}
              <ShowMoreButton remaining={remaining} onClick={showMore} step={20} />
            </>
          )
        }
      </Loaded>
      <SerialHistoryDialog unit={opened} onClose={() => setOpened(undefined)} medicineName={campaign.medicine_name} />
    </div>
  )
}
