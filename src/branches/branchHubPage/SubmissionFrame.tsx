import type { ReactNode } from 'react'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Select } from '#/core/ui/form/Select'
import { type CustomerSubmission, formatSubmissionTime, type SubmissionStatus, submissionStatuses } from '../customers/customerRelations'

export type SubmissionActions = {
  submission: CustomerSubmission
  onOpen: () => void
  onStatusChange: (status: SubmissionStatus) => void
}

type SubmissionFrameProps = SubmissionActions & { start: ReactNode; title: string; children: ReactNode }

/** What the messages of all kinds share. A tap on one that nobody has read marks it. */
export function SubmissionFrame({ submission, onOpen, onStatusChange, start, title, children }: SubmissionFrameProps) {
  const { kind, status, is_read, created_at, customer_name, customer_phone } = submission
  return (
    <Card className={classes('relative grid gap-3', !is_read && 'border-primary bg-primary-soft')}>
      <div className="flex items-center gap-3">
        {start}
        <div className="min-w-0 flex-1">
          <h2 className="text-base wrap-anywhere">
            {is_read ? (
              title
            ) : (
              <button type="button" onClick={onOpen} className="text-left font-[inherit] after:absolute after:inset-0">
                {title} <span className="sr-only">o‘qilmagan</span>
              </button>
            )}
          </h2>
          <p className="text-ink-3 text-sm">{formatSubmissionTime(created_at)}</p>
        </div>
        {!is_read && <span aria-hidden className="size-2.5 shrink-0 rounded-full bg-destructive" />}
      </div>
      {children}
      {customer_name && <p className="text-ink-2 text-sm wrap-anywhere">Mijoz: {customer_name}</p>}
      <div className="relative flex flex-wrap items-center justify-between gap-x-3 gap-y-2">
        {customer_phone && (
          <a href={`tel:${customer_phone.replace(/[^\d+]/g, '')}`} className="amount py-2.5 font-semibold text-primary">
            📞 {customer_phone}
          </a>
        )}
        <Select
          aria-label="Holat"
          value={status}
          onChange={onStatusChange}
          options={submissionStatuses(kind)}
          className="ml-auto w-auto min-w-44"
        />
      </div>
    </Card>
  )
}
