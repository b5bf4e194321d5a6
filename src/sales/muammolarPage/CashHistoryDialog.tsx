import { toFriendlyError } from '#/core/backend/errors'
import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { useStaffNames } from '#/core/query/referenceData'
import { tashkentTime } from '#/core/tashkent'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { ListRow } from '#/core/ui/ListRow'
import { useRenderLimit } from '#/core/ui/useRenderLimit'
import { Waiting } from '#/core/ui/Waiting'
import { ClosedMoney } from '../ClosedMoney'
import { type CashLedgerEntry, ledgerCategoryLabel } from '../secondCash'
import { useCashLedger } from '../useCashLedger'

const ROWS_AT_ONCE = 50

/** Everything that has moved a branch's second cash, the newest first: where it went below 0 is found here. */
export function CashHistoryDialog({ branchId, branchName, onClose }: { branchId: string; branchName: string; onClose: () => void }) {
  const { data, error } = useCashLedger({ branchId })
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Kassa tarixi</DialogTitle>
          <DialogDescription>{branchName}</DialogDescription>
        </DialogHeader>
        <ClosedMoney branchId={branchId} />
        {data?.length ? (
          <Movements rows={data} />
        ) : data || error ? (
          <p className="py-6 text-center text-ink-3">{data ? 'Yo‘q' : toFriendlyError(error)}</p>
        ) : (
          <Waiting />
        )}
      </DialogContent>
    </Dialog>
  )
}

function Movements({ rows }: { rows: readonly CashLedgerEntry[] }) {
  const names = useStaffNames()
  const { visible, remaining, showMore } = useRenderLimit(rows, ROWS_AT_ONCE)
  return (
    <div className="-mx-5">
      {visible.map((row) => {
        const isIncoming = row.direction === 'in'
        return (
          <ListRow
            key={row.id}
            className="px-5"
            title={ledgerCategoryLabel(row.category)}
            detail={
              <>
                {[formatDateDmy(row.sana), tashkentTime(row.occurred_at), names.get(row.created_by ?? '') ?? '—'].join(' · ')}
                {row.note && <span className="block">{row.note}</span>}
                <span className="block">
                  Balans: <span className="amount">{fmtSom(row.balance_before)}</span> →{' '}
                  <span className="amount">{fmtSom(row.balance_after)}</span>
                </span>
              </>
            }
            end={
              <span className={classes('amount', isIncoming ? 'text-success' : 'text-destructive')}>
                {isIncoming ? '+' : '−'}
                {fmtSom(row.amount)}
              </span>
            }
          />
        )
      })}
      {remaining > 0 && (
        <div className="grid border-t px-5 pt-3">
          <Button variant="outline" size="small" onClick={showMore} className="justify-self-center">
            Yana ko‘rsatish
          </Button>
        </div>
      )}
    </div>
  )
}
