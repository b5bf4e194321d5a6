import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { Link } from 'react-router'
import { toFriendlyError } from '#/core/backend/errors'
import { formatDateDmy } from '#/core/days'
import { hapticSuccess } from '#/core/haptics'
import { fmtSom } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { tashkentDate, tashkentTime } from '#/core/tashkent'
import { Button, buttonClasses } from '#/core/ui/Button'
import { Records } from '#/core/ui/Records'
import { notify, showError } from '#/core/ui/toast'
import { ListState } from './ListState'
import { NoteDialog } from './NoteDialog'
import { type ReviewItem, type ReviewKind, refreshProblems, reviewQuery, type Viewer } from './problemQueries'
import { dismissProblem } from './settleShortage'

type ProblemReviewListProps = { title: string; kind: ReviewKind; viewer: Viewer }

/** Large payments or deletions, until a director has looked at them. */
export function ProblemReviewList({ title, kind, viewer }: ProblemReviewListProps) {
  const query = useQuery(reviewQuery(viewer.userId, kind))
  const [dismissed, setDismissed] = useState<ReviewItem>()
  const { dismiss, isDismissing } = useDismiss(viewer.userId, kind, () => setDismissed(undefined))
  return (
    <>
      <Records
        title={title}
        end={query.isLoading ? <ListState query={query} /> : <span className="text-ink-3 text-sm">Oxirgi 30 kun</span>}
        query={query}
        empty="Muammo yo‘q"
        failedTitle={toFriendlyError(query.error)}
        card={(item) => (
          <>
            <ReviewText item={item} isDeletion={kind !== 'katta_tolov'} />
            <div className="mt-2 flex gap-2 empty:hidden max-md:*:flex-1">
              {kind === 'katta_tolov' && (
                <Link to="/suppliers" className={buttonClasses({ variant: 'outline', size: 'small' })}>
                  Distribyutorga o‘tish
                </Link>
              )}
              {viewer.isDirector && (
                <Button variant="outline" size="small" onClick={() => setDismissed(item)}>
                  E’tiborsiz qoldirish
                </Button>
              )}
            </div>
          </>
        )}
      />
      {dismissed && (
        <NoteDialog
          title="E’tiborsiz qoldirish"
          description={
            <>
              {dismissed.nomi} — <span className="amount">{fmtSom(dismissed.summa)}</span>
              <b className="block">{placeOf(dismissed)}</b>
            </>
          }
          label="Izoh (ixtiyoriy)"
          isSaving={isDismissing}
          onClose={() => setDismissed(undefined)}
        >
          {(note) => (
            <>
              <Button variant="outline" disabled={isDismissing} onClick={() => setDismissed(undefined)}>
                Orqaga
              </Button>
              <Button disabled={isDismissing} onClick={() => dismiss({ item: dismissed, note })}>
                {isDismissing ? 'Saqlanmoqda…' : 'Tasdiqlash'}
              </Button>
            </>
          )}
        </NoteDialog>
      )}
    </>
  )
}

function useDismiss(userId: string, kind: ReviewKind, onDone: () => void) {
  const client = useQueryClient()
  const { save, isSaving } = useSaveOnce(({ item, note }: { item: ReviewItem; note: string }) =>
    dismissProblem(item.kind, item.ref_id, note),
  )

  async function dismiss(dismissal: { item: ReviewItem; note: string }) {
    const result = await save(dismissal)
    if (!result) return
    if (!result.ok) return showError(result.error)
    // A read that began before would bring the row back.
    const { queryKey } = reviewQuery(userId, kind)
    await client.cancelQueries({ queryKey })
    client.setQueryData(queryKey, (items) => items?.filter(({ id }) => id !== dismissal.item.id))
    hapticSuccess()
    notify.success('E’tiborsiz qoldirildi')
    onDone()
    void refreshProblems(client, userId)
  }
  return { dismiss, isDismissing: isSaving }
}

const placeOf = ({ branch_nom, sana }: ReviewItem) => [branch_nom, formatDateDmy(sana)].filter(Boolean).join(' · ')

function ReviewText({ item, isDeletion }: { item: ReviewItem; isDeletion: boolean }) {
  return (
    <>
      <p className="flex flex-wrap justify-between gap-x-3">
        <span className="font-semibold wrap-anywhere">{placeOf(item)}</span>
        <span className="amount ml-auto font-bold text-destructive">{fmtSom(item.summa)}</span>
      </p>
      <p className="wrap-anywhere">{item.nomi}</p>
      <div className="mt-1 grid text-ink-3 text-sm wrap-anywhere">
        <p>
          Kiritdi: {item.kim_kiritgan || '—'}, {formatMoment(item.kiritilgan_vaqt)}
        </p>
        {isDeletion && (
          <>
            <p>
              O‘chirdi: {item.kim_ochirgan || '—'}, {formatMoment(item.ochirilgan_vaqt)}
            </p>
            <p>Sabab: {item.ochirish_sababi || '—'}</p>
          </>
        )}
      </div>
    </>
  )
}

/** By the clock in Tashkent. */
function formatMoment(moment: string | null): string {
  if (!moment || Number.isNaN(Date.parse(moment))) return '—'
  return `${formatDateDmy(tashkentDate(moment))} ${tashkentTime(moment)}`
}
