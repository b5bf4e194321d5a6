import { formatDateDmy } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import type { Read } from '#/core/query/joinReads'
import { Loaded } from '#/core/ui/Loaded'
import { Notice } from '#/core/ui/Notice'

type SalesWithDebtsProps = { sales: Read<{ day: string; amount: number }[]> }

/** Before debts are deleted: a day's sale holds them too, and would tell of money that isn't there. */
export function SalesWithDebts({ sales }: SalesWithDebtsProps) {
  return (
    <Loaded query={sales} failedTitle="Savdolar yuklanmadi">
      {(held) =>
        held.length > 0 && (
          <Notice tone="warning" title="Savdoni ham tekshiring">
            <div className="grid gap-1.5">
              <p>
                Bu qarz "Ikkinchi kassa" savdosiga ham qo'shilgan bo'lishi kerak:{' '}
                {held.map(({ day, amount }) => `${formatDateDmy(day)} — ${formatUz(amount)} so'm`).join(', ')}.
              </p>
              <p>Bunday qarz bo'lmagan yoki u ikki marta kiritilgan bo'lsa, o'sha savdoni ham shuncha kamaytiring.</p>
              <p>
                Summasi yoki mijozi xato bo'lsa, to'g'risini bugun o'zingiz kiriting. Savdoda ham xato summa tursa, uni ham to'g'rilang.
              </p>
            </div>
          </Notice>
        )
      }
    </Loaded>
  )
}
