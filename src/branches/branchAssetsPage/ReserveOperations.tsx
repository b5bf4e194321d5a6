import { formatDateDmy } from '#/core/days'
import { toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { tashkentDate, tashkentTime } from '#/core/tashkent'
import { Badge } from '#/core/ui/Badge'
import { MoneyText } from '#/core/ui/MoneyText'
import { ShowMoreButton } from '#/core/ui/ShowMoreButton'
import { useRenderLimit } from '#/core/ui/useRenderLimit'
import { type BalanceLogRow, isCountedLog } from '../branchBalance'
import { operationLabel, operationSign } from './reserveRules'

const ROWS_AT_ONCE = 50
const INKS: Partial<Record<string, string>> = { success: 'text-success', destructive: 'text-destructive' }

type ReserveOperationsProps = { branchName: string; logs: readonly BalanceLogRow[] }

/** What the period brought to one branch, in a box that scrolls on its own. */
export function ReserveOperations({ branchName, logs }: ReserveOperationsProps) {
  const { visible, remaining, showMore } = useRenderLimit(logs, ROWS_AT_ONCE)
  return (
    <section className="-mb-4 border-t">
      <h4 className="px-4 py-3 font-semibold text-sm wrap-anywhere">{branchName} — operatsiyalar tarixi</h4>
      {logs.length === 0 ? (
        <p className="px-4 pb-6 text-center text-ink-3">Davrda operatsiya yo'q</p>
      ) : (
        <div className="grid max-h-96 overflow-y-auto overscroll-contain">
          <ul>
            {visible.map((log) => (
              <Operation key={log.id} {...log} />
            ))}
          </ul>
          {remaining > 0 && (
            <div className="grid p-3">
              <ShowMoreButton remaining={remaining} onClick={showMore} step={ROWS_AT_ONCE} />
            </div>
          )}
        </div>
      )}
    </section>
  )
}

function Operation(log: BalanceLogRow) {
  const { sign, tone } = operationSign(log)
  return (
    <li className="grid gap-1 border-t px-4 py-2.5">
      <div className="flex flex-wrap items-center justify-between gap-x-3">
        <Badge tone={tone}>{operationLabel(log.type)}</Badge>
        <span className={`ml-auto font-semibold ${INKS[tone] ?? ''}`}>
          <MoneyText text={sign + fmtSom(log.amount)} />
        </span>
      </div>
      <div className="flex flex-wrap justify-between gap-x-3 text-ink-3 text-sm">
        <span>
          {formatDateDmy(tashkentDate(log.created_at))} {tashkentTime(log.created_at)}
        </span>
        {isCountedLog(log) && <span className="ml-auto">Balans: {fmtSom(toAmount(log.balance_after))}</span>}
      </div>
      {log.note && <p className="text-ink-2 text-sm wrap-anywhere">{log.note}</p>}
    </li>
  )
}
