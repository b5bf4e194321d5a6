/*
 * One read for the signed-in seller and their branch feeds all the figures and lists of this page.
 * Picking a campaign or a sale stores it in state, the stored value opens the matching dialog, and
 * clearing it closes that dialog again. A completed sale or return makes the query read again, so
 * totals, campaigns and history are redrawn from fresh rows instead of being adjusted by hand. The
 * sale of a campaign's last unit also opens the celebration.
 */
import { useState } from 'react'
import { useAuth } from '#/core/session/useAuth'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { useLastShown } from '#/core/ui/useLastShown'
import type { MotivationCampaign } from './campaign'
import { MotivationFinishedCelebration } from './employeeMotivationPage/MotivationFinishedCelebration'
import { OwnCampaigns, OwnCampaignsWaiting } from './employeeMotivationPage/OwnCampaigns'
import { OwnPayouts, OwnReturns, ReturnableSales } from './employeeMotivationPage/OwnHistory'
import { OwnTotals, OwnTotalsWaiting } from './employeeMotivationPage/OwnTotals'
import { returnableSales } from './employeeMotivationPage/ownFigures'
import { useOwnMotivation } from './employeeMotivationPage/ownMotivation'
import { SellBySerialDialog, type SoldUnit } from './employeeMotivationPage/SellBySerialDialog'
import { ReturnBySaleDialog, type ReturnedSale } from './returns/ReturnBySaleDialog'
import { ReturnBySerialDialog } from './returns/ReturnBySerialDialog'

/** Whoever sells at the counter earns a bonus here, unit by unit, and follows what is paid of it. */
export function EmployeeMotivationPage() {
  const { user, profile } = useAuth()
  // The hook has to be called on each render, even before the session is known, so it then gets an
  // empty id and a null branch.
  const own = useOwnMotivation(user?.id ?? '', profile?.branch_id ?? null)
  const [selling, setSelling] = useState<MotivationCampaign>()
  const [returnedSale, setReturnedSale] = useState<ReturnedSale>()
  const [returning, setReturning] = useState<MotivationCampaign>()
  const [lastUnit, setLastUnit] = useState<SoldUnit>()
  // The return dialog opens and closes by returning itself, which is emptied the moment it closes.
  // Its campaign id and texts are taken from this value instead, with fallbacks for the time
  // before the first opening.
  const returnedFrom = useLastShown(returning)
  const celebrated = useLastShown(lastUnit)
  const readAgain = () => void own.refetch()

  // Any sold unit leads to a new read, but only one with is_last set fills lastUnit and so opens
  // the celebration. The selling dialog is not closed from here.
  function celebrateLast(unit: SoldUnit) {
    if (unit.is_last) setLastUnit(unit)
    readAgain()
  }

  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <PageHeader title="Motivatsiya" detail="Bonus dorilarini soting va daromad qiling" />
      <Loaded
        query={own}
        waiting={
          <>
            <OwnTotalsWaiting />
            <OwnCampaignsWaiting />
          </>
        }
      >
        {(rows) => {
          // Maps a campaign's id to its medicine name, for the lists of sales and returns below.
          // It holds just the campaigns that were read, so a lookup can come back undefined.
          const medicines = new Map(rows.campaigns.map(({ id, medicine_name }) => [id, medicine_name]))
          return (
            <>
              <OwnTotals rows={rows} />
              <OwnCampaigns rows={rows} onSell={setSelling} onReturn={setReturning} />
              <div className="grid min-w-0 grid-cols-1 items-start gap-3 lg:grid-cols-2">
                <ReturnableSales sales={returnableSales(rows)} medicines={medicines} onReturn={setReturnedSale} />
                <div className="grid min-w-0 gap-3">
                  <OwnReturns returns={rows.returns} medicines={medicines} />
                  <OwnPayouts payouts={rows.payouts} />
                </div>
              </div>
            </>
          )
        }}
      </Loaded>
      <SellBySerialDialog
        open={selling !== undefined}
        onOpenChange={() => setSelling(undefined)}
        campaign={selling}
        onSold={celebrateLast}
      />
      <ReturnBySaleDialog
        open={returnedSale !== undefined}
        onOpenChange={() => setReturnedSale(undefined)}
        sale={returnedSale}
        onDone={readAgain}
      />
      <ReturnBySerialDialog
        open={returning !== undefined}
        onOpenChange={() => setReturning(undefined)}
        campaignId={returnedFrom?.id ?? ''}
        medicineName={returnedFrom?.medicine_name}
        bonusPerUnit={returnedFrom?.bonus_per_unit}
        onDone={readAgain}
      />
      <MotivationFinishedCelebration
        open={lastUnit !== undefined}
        onClose={() => setLastUnit(undefined)}
        medicineName={celebrated?.medicine_name ?? ''}
        bonusEarned={celebrated?.bonus ?? 0}
      />
    </div>
  )
}
