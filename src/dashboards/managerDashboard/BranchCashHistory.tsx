/*
 * Shows the newest cash rows of a branch, twenty at first and twenty more with each tap. The count
 * is part of what the query asks for, so a tap starts a longer read, and the rows already read
 * stay on screen until it is done. Nothing is read while there is no branch.
 */
import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Loaded } from '#/core/ui/Loaded'
import { ClosedMoney } from '#/sales/ClosedMoney'
import { LedgerTransactionList } from '#/sales/LedgerTransactionList'
import { newestLedgerRowsQuery, useCashLedgerLive } from '#/sales/useCashLedger'

const STEP = 20

/** What came into the second cash of the branch and what left it. */
export function BranchCashHistory({ branchId }: { branchId: string | null }) {
  useCashLedgerLive()
  // At 20 the query asks for 21 rows: if 21 come, 20 are shown along with the button. Just after a
  // tap the count is 40 while the 21 old rows still stand in, so all 21 show and the button is
  // gone until the new rows arrive.
  const [count, setCount] = useState(STEP)
  // One more than it shows tells whether there are others.
  const query = useQuery({
    ...newestLedgerRowsQuery(branchId ?? '', count + 1),
    enabled: branchId !== null,
    placeholderData: keepPreviousData,
  })
  return (
    <Card className="p-0">
      <div className="border-b px-4 py-3">
        <h2>Pul harakatlari tarixi</h2>
        <p className="text-ink-3 text-sm">Savdo, xarajat, distribyutor to'lovi, bonus, qarz va inkassatsiya — eng yangisi yuqorida</p>
        <ClosedMoney branchId={branchId} />
      </div>
      <Loaded query={query}>
        {(rows) => (
          <>
            <LedgerTransactionList rows={rows.slice(0, count)} first={count} emptyText="Hozircha pul harakati yo'q" />
            {rows.length > count && (
              <div className="grid border-t p-3">
                <Button variant="quiet" size="small" onClick={() => setCount(count + STEP)}>
                  Ko'proq
                </Button>
              </div>
            )}
          </>
        )}
      </Loaded>
    </Card>
  )
}
