import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { softDeleteOnce } from '#/core/auditActions'
import { fmtSom } from '#/core/numberFormat'
import { useStaffNames } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { DeleteRecordDialog } from '#/core/ui/DeleteRecordDialog'
import { RowActions } from '#/core/ui/RowActions'
import { type CustomerReturn, useInvalidateCustomerReturns } from '../customerReturns'
import { howToCorrect } from '../wrongAmount'

/** What customers have brought back on the day. The director takes back what was entered by mistake. */
export function EarlierReturns({ title, returns }: { title: string; returns: readonly CustomerReturn[] }) {
  const { profile } = useAuth()
  const staffNames = useStaffNames()
  const refresh = useInvalidateCustomerReturns()
  const [deleted, setDeleted] = useState<CustomerReturn>()

  const describe = ({ employee_id, izoh }: CustomerReturn) => [staffNames.get(employee_id ?? '') ?? '—', izoh].filter(Boolean).join(' · ')

  return (
    <div className="grid gap-1.5 rounded-field bg-sunken p-3 text-sm">
      <p className="font-semibold">{title}</p>
      {returns.map((entry) => (
        <div key={entry.id} className="flex items-center justify-between gap-3">
          <span className="min-w-0 flex-1 wrap-anywhere">{describe(entry)}</span>
          <span className="amount font-semibold">−{fmtSom(entry.summa)}</span>
          {isDirector(profile?.role) && (
            <RowActions
              of={`${describe(entry)} ${fmtSom(entry.summa)}`}
              className="-my-2 -mr-3"
              actions={[{ label: "O'chirish", icon: Trash2, destructive: true, onClick: () => setDeleted(entry) }]}
            />
          )}
        </div>
      ))}
      {deleted && (
        <DeleteRecordDialog
          title="Qaytarishni o'chirish"
          description="Pul kassaga qaytgan deb hisoblanadi. Yozuv o'chirilganlar jurnalida qoladi."
          warning={`${fmtSom(deleted.summa)} · ${describe(deleted)}`}
          notice={<p>{howToCorrect(deleted.sent_day ?? deleted.sana)}</p>}
          remove={(reason) => softDeleteOnce('customer_returns', deleted.id, reason)}
          success="Qaytarish o'chirildi"
          onClose={() => setDeleted(undefined)}
          onChanged={refresh}
        />
      )}
    </div>
  )
}
