import type { ReactNode } from 'react'
import { RowMenu } from './RowMenu'
import { RowName } from './RowName'
import type { RowAction } from './recordColumns'

type EntryRowProps = {
  /** Beside the first two lines: a picture. */
  start?: ReactNode
  name: ReactNode
  /** At the right of the name, never broken. */
  amount?: ReactNode
  /** In the place of an amount: what somebody is. */
  mark?: ReactNode
  /** The second line: when, who, where. */
  detail?: ReactNode
  /** At the right of the second line: the state. */
  badge?: ReactNode
  /** Stand in one menu. */
  actions?: readonly RowAction[]
  onOpen?: () => void
  /** What else the row tells, in small lines. */
  children?: ReactNode
}

/** The one shape for people, payments and transfers. It stands in a `record`, or is the card of `Records`. */
export function EntryRow({ start, name, amount, mark, detail, badge, actions = [], onOpen, children }: EntryRowProps) {
  return (
    <div>
      <div className="flex items-start gap-3">
        {start}
        <div className="min-w-0 flex-1">
          <div className="flex items-start">
            <div className="flex min-w-0 flex-1 flex-wrap items-baseline gap-x-2">
              {/* A long name breaks before it pushes the amount away. */}
              <div className="min-w-0 flex-[1_1_7rem] text-balance">
                <RowName onOpen={onOpen}>{name}</RowName>
              </div>
              {amount !== undefined && <span className="amount ml-auto font-semibold">{amount}</span>}
              {mark && <span className="badge-row mt-0.5 flex self-start">{mark}</span>}
            </div>
            <RowMenu actions={actions} of={name} />
          </div>
          {(detail || badge) && (
            <div className="flex flex-wrap items-center justify-between gap-x-2 text-ink-3 text-sm">
              <p className="min-w-0 wrap-anywhere">{detail}</p>
              {badge && <span className="badge-row flex flex-wrap gap-1.5">{badge}</span>}
            </div>
          )}
        </div>
      </div>
      {children && <div className="text-ink-3 text-sm wrap-anywhere">{children}</div>}
    </div>
  )
}
