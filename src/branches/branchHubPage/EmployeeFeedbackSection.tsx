import { useQuery } from '@tanstack/react-query'
import { ChevronDown, MessageCircle, Star, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { joinReads } from '#/core/query/joinReads'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { EmptyState } from '#/core/ui/EmptyState'
import { ListRowSkeletons } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { ShowMoreButton } from '#/core/ui/ShowMoreButton'
import { useRenderLimit } from '#/core/ui/useRenderLimit'
import { type CustomerSubmission, formatSubmissionTime } from '../customers/customerRelations'
import { type RatedEmployee, rateStaff } from '../customers/ratings'
import { branchStaffQuery, employeeSubmissionsQuery } from '../customers/submissionQueries'

const MEDALS = ['🥇', '🥈', '🥉']

/** What customers think of each employee. */
export function EmployeeFeedbackSection({ branchId }: { branchId: string }) {
  const staff = useQuery(branchStaffQuery(branchId))
  const submissions = useQuery(employeeSubmissionsQuery(branchId))
  const [openedId, setOpenedId] = useState<string>()
  return (
    <Loaded query={joinReads({ staff, submissions })} waiting={<ListRowSkeletons />}>
      {(read) => {
        const rated = rateStaff(read.staff, read.submissions)
        const best = rated.filter(({ average }) => average > 0).slice(0, MEDALS.length)
        if (rated.length === 0) {
          return (
            <Card>
              <EmptyState title="Bu filialda xodim yo‘q." />
            </Card>
          )
        }
        return (
          <>
            {best.length > 0 && (
              <Card className="tone-gold grid gap-2">
                <h2>Xodimlar reytingi</h2>
                {best.map(({ user_id, ism, average }, place) => (
                  <p key={user_id} className="flex gap-3 font-semibold text-ink">
                    <span className="min-w-0 flex-1 wrap-anywhere">
                      {MEDALS[place]} {ism}
                    </span>
                    <span>{average.toFixed(1)} ⭐</span>
                  </p>
                ))}
              </Card>
            )}
            <Card className="py-1">
              {rated.map((employee) => (
                <EmployeeRow
                  key={employee.user_id}
                  employee={employee}
                  isOpen={employee.user_id === openedId}
                  onToggle={() => setOpenedId(employee.user_id === openedId ? undefined : employee.user_id)}
                />
              ))}
            </Card>
          </>
        )
      }}
    </Loaded>
  )
}

function EmployeeRow({ employee, isOpen, onToggle }: { employee: RatedEmployee; isOpen: boolean; onToggle: () => void }) {
  const { ism, lavozim, avatar_url, average, positive, complaints, submissions } = employee
  return (
    <div className="border-t first:border-t-0">
      <button type="button" aria-expanded={isOpen} onClick={onToggle} className="flex min-h-16 w-full items-center gap-3 py-2.5 text-left">
        <EmployeeAvatar name={ism} avatarUrl={avatar_url} />
        <span className="flex min-w-0 flex-1 flex-wrap items-center gap-x-3 gap-y-1">
          <span className="min-w-0 flex-1 basis-32">
            <span className="block font-semibold wrap-anywhere">{ism}</span>
            <span className="block text-ink-3 text-sm">{lavozim}</span>
          </span>
          <span className="ml-auto shrink-0 text-right">
            <span className={classes('block', average > 0 ? 'font-semibold' : 'text-ink-3 text-sm')}>
              {average > 0 ? `${average.toFixed(1)} ⭐` : 'baho yo‘q'}
            </span>
            <span className="flex items-center justify-end gap-1 text-sm">
              <MessageCircle aria-label="Fikr" className="size-4 text-success" /> {positive}
              <TriangleAlert aria-label="Shikoyat" className="ml-2 size-4 text-warning" /> {complaints}
            </span>
          </span>
        </span>
        <ChevronDown aria-hidden className={classes('size-5 shrink-0 text-ink-3 transition-transform', isOpen && 'rotate-180')} />
      </button>
      {isOpen && <Submissions rows={submissions} />}
    </div>
  )
}

function Submissions({ rows }: { rows: readonly CustomerSubmission[] }) {
  const { visible, remaining, showMore } = useRenderLimit(rows, 20)
  if (rows.length === 0) return <p className="pb-4 text-ink-3 text-sm">Mijozlar hali fikr qoldirmagan.</p>
  return (
    <ul className="grid gap-3 pb-4">
      {visible.map(({ id, kind, created_at, rating, message }) => (
        <li key={id} className="rounded-field bg-sunken p-3">
          <p className="flex flex-wrap items-center gap-2 text-ink-3 text-sm">
            <Badge tone={kind === 'complaint' ? 'warning' : 'success'}>{kind === 'complaint' ? 'Shikoyat' : 'Fikr'}</Badge>
            {formatSubmissionTime(created_at)}
            {rating !== null && (
              <span className="ml-auto flex items-center gap-1 font-semibold text-ink">
                {rating} <Star aria-hidden className="size-4 fill-gold text-gold" />
              </span>
            )}
          </p>
          {message && <p className="mt-1.5 whitespace-pre-line wrap-anywhere">{message}</p>}
        </li>
      ))}
      <ShowMoreButton remaining={remaining} onClick={showMore} step={20} />
    </ul>
  )
}
