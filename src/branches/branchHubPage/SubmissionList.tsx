import { useQuery } from '@tanstack/react-query'
import { type ReactNode, useState } from 'react'
import { joinReads } from '#/core/query/joinReads'
import { Card } from '#/core/ui/Card'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { EmptyState } from '#/core/ui/EmptyState'
import { FilterChips } from '#/core/ui/FilterChips'
import { Loaded } from '#/core/ui/Loaded'
import { ShowMoreButton } from '#/core/ui/ShowMoreButton'
import { useRenderLimit } from '#/core/ui/useRenderLimit'
import { type CustomerSubmission, type SubmissionKind, type SubmissionStatus, submissionStatuses } from '../customers/customerRelations'
import { branchStaffQuery } from '../customers/submissionQueries'
import { MedicineRequestCard } from './MedicineRequestCard'
import { SubmissionCard } from './SubmissionCard'
import { useCustomerSubmissions } from './useCustomerSubmissions'

type SubmissionListProps = { branchId: string; kind: SubmissionKind; empty: string }

export function SubmissionList({ branchId, kind, empty }: SubmissionListProps) {
  const { query, setStatus, open } = useCustomerSubmissions(branchId, kind)
  const staff = useQuery(branchStaffQuery(branchId))
  const [status, setFilter] = useState<SubmissionStatus | 'all'>('all')
  const countOf = (value: SubmissionStatus) => query.data?.filter((row) => row.status === value).length
  const chips = submissionStatuses(kind).map(({ value, label }) => ({
    value,
    label,
    count: kind === 'medicine_request' ? undefined : countOf(value),
  }))
  return (
    <>
      <FilterChips label="Holat" value={status} onChange={setFilter} options={[{ value: 'all', label: 'Barchasi' }, ...chips]} />
      {/* Without the staff a complaint about an employee would look like one about the branch. */}
      <Loaded query={joinReads({ rows: query, staff })} waiting={<CardSkeletons heights={['h-44', 'h-44']} />}>
        {(read) => (
          <Cards
            key={status}
            rows={read.rows.filter((row) => status === 'all' || row.status === status)}
            empty={empty}
            renderCard={(submission) => {
              const actions = {
                submission,
                onOpen: () => void open(submission.id),
                onStatusChange: (next: SubmissionStatus) => void setStatus(submission.id, next),
              }
              if (kind === 'medicine_request') return <MedicineRequestCard key={submission.id} {...actions} />
              const employee = read.staff.find(({ user_id }) => user_id === submission.target_employee_id)
              return <SubmissionCard key={submission.id} {...actions} employee={employee} />
            }}
          />
        )}
      </Loaded>
    </>
  )
}

type CardsProps = {
  rows: readonly CustomerSubmission[]
  empty: string
  renderCard: (submission: CustomerSubmission) => ReactNode
}

function Cards({ rows, empty, renderCard }: CardsProps) {
  const { visible, remaining, showMore } = useRenderLimit(rows, 30)
  if (rows.length === 0) {
    return (
      <Card>
        <EmptyState title={empty} />
      </Card>
    )
  }
  return (
    <>
      {visible.map(renderCard)}
      <ShowMoreButton remaining={remaining} onClick={showMore} step={30} />
    </>
  )
}
