import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { branchChoices, useBranches } from '#/core/query/referenceData'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { Records } from '#/core/ui/Records'
import { ledgerCategoryLabel } from '../secondCash'
import { remainingShortage, type ShortageResolution } from '../shortages'
import { ListState } from './ListState'
import { type ListedShortage, largestPaymentsQuery, shortagesQuery, type Viewer } from './problemQueries'
import { ShortageActionDialog } from './ShortageActionDialog'

type ShortageListProps = {
  title: string
  viewer: Viewer
  isShownBranch: (branchId: string) => boolean
  /** A director's choice; null is every branch. */
  branch: string | null
  onBranchChange: (branch: string | null) => void
}

const ALL = 'all'

export function ShortageList({ title, viewer, isShownBranch, branch, onBranchChange }: ShortageListProps) {
  const { data: branches = [] } = useBranches()
  const [opened, setOpened] = useState<{ day: ListedShortage; action: ShortageResolution['_action'] }>()
  const query = useQuery(shortagesQuery(viewer, branch))
  const { dataUpdatedAt: readAt } = query
  // Until the list is read anew it still holds the day that was just settled, and who taps fast would open it once more.
  const [settled, setSettled] = useState<{ id: string; readAt: number }>()
  // Somebody else may settle a part of it while the dialog is open.
  const openedDay = opened && (query.data?.find(({ id }) => id === opened.day.id) ?? { ...opened.day, qolgan_kamomad: 0, kutilmoqda: 0 })

  return (
    <>
      {viewer.isDirector && (
        <ListChoice
          aria-label="Filial"
          value={branch ?? ALL}
          onChange={(id) => onBranchChange(id === ALL ? null : id)}
          options={branchChoices(branches, ALL)}
        />
      )}
      <Records
        title={title}
        end={<ListState query={query} />}
        query={query}
        rows={query.data?.filter(({ id, branch_id }) => !(id === settled?.id && readAt === settled.readAt) && isShownBranch(branch_id))}
        empty="Muammo yo‘q"
        failedTitle={toFriendlyError(query.error)}
        name={({ branch_nom, sana }) => `${branch_nom} ${formatDateDmy(sana)}`}
        card={(day) => <ShortageText day={day} />}
        actions={(day) => [
          { label: 'To‘ldirish', disabled: remainingShortage(day) <= 0, onClick: () => setOpened({ day, action: 'fill' }) },
          { label: 'Kamomad emas', onClick: () => setOpened({ day, action: 'not_shortage' }) },
        ]}
      />
      {opened && openedDay && (
        <ShortageActionDialog
          viewer={viewer}
          day={openedDay}
          action={opened.action}
          onSettled={() => setSettled({ id: openedDay.id, readAt })}
          onClose={() => setOpened(undefined)}
        />
      )}
    </>
  )
}

function ShortageText({ day }: { day: ListedShortage }) {
  return (
    <>
      <h3 className="text-base wrap-anywhere">{day.branch_nom}</h3>
      <p className="text-ink-3 text-sm">{formatDateDmy(day.sana)}</p>
      {day.tekshirish_kerak && <p className="mt-1 font-medium text-sm text-warning">⚠️ Juda katta — avval yozuvlarni tekshiring</p>}
      <dl className="record-lines">
        <div>
          <dt>Savdo</dt>
          <dd>{fmtSom(day.savdo)}</dd>
        </div>
        <div>
          <dt>Kassa qoldig‘i</dt>
          <dd className="text-destructive">{fmtSom(day.kun_qoldigi)}</dd>
        </div>
        <div className="font-semibold">
          <dt>Qolgan kamomad</dt>
          <dd>{fmtSom(day.qolgan_kamomad)}</dd>
        </div>
        <div>
          <dt>Kutilayotgan summa</dt>
          <dd>{fmtSom(day.kutilmoqda)}</dd>
        </div>
      </dl>
      <LargestPayments day={day} />
    </>
  )
}

/** Often they are the reason: wages paid out of a till that did not hold them are nobody's debt. */
function LargestPayments({ day }: { day: ListedShortage }) {
  const { data: payments = [] } = useQuery(largestPaymentsQuery(day))
  if (payments.length === 0) return null
  return (
    <>
      <h4 className="mt-3 text-sm">
        {day.sanadan === day.sana ? 'Shu kunning eng katta to‘lovlari' : `${formatDateDmy(day.sanadan)} dan beri eng katta to‘lovlar`}
      </h4>
      <dl className="record-lines">
        {payments.map(({ id, category, amount, note }) => (
          <div key={id}>
            <dt className="min-w-0 wrap-anywhere">{[ledgerCategoryLabel(category), note].filter(Boolean).join(' · ')}</dt>
            <dd>{fmtSom(amount)}</dd>
          </div>
        ))}
      </dl>
    </>
  )
}
