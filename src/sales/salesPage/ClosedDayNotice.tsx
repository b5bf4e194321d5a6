import { LockKeyhole } from 'lucide-react'
import { Link } from 'react-router'
import type { DayKey } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { buttonClasses } from '#/core/ui/Button'
import { Notice } from '#/core/ui/Notice'

type ClosedDayNoticeProps = {
  day: DayKey
  branchId: string
  /** The total of a sale that is still on this phone alone: its author may enter it anew. */
  waiting?: number
}

/** The day's sale stands already. Without a word somebody would type it all again, and only then be refused. */
export function ClosedDayNotice({ day, branchId, waiting }: ClosedDayNoticeProps) {
  const isForDirector = isDirector(useAuth().profile?.role)
  const correct = (
    <Link to={`/sales-history?${new URLSearchParams({ date: day, branch: branchId })}`} className={buttonClasses({ size: 'small' })}>
      Savdoni boshqarish
    </Link>
  )
  return (
    <Notice
      title="Bu kunning savdosi kiritilgan — smena yopilgan."
      icon={LockKeyhole}
      action={isForDirector && waiting === undefined && correct}
    >
      {waiting === undefined
        ? !isForDirector && "Xato bo'lsa, direktorga ayting."
        : `${fmtSom(waiting)} hali yuborilmagan. Xato bo'lsa, qaytadan kiriting: yangisi uning o'rnini oladi.`}
    </Notice>
  )
}
