import { LockKeyhole } from 'lucide-react'
import { Link } from 'react-router'
import { isPathOpen } from '#/core/openPaths'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { buttonClasses } from '#/core/ui/Button'
import { Notice } from '#/core/ui/Notice'

type ClosedDayNoticeProps = {
  /** The sale is still on this phone: its author may enter it anew. */
  isWaiting: boolean
}

/** The day's sale stands already. Without a word somebody would type it all again, and only then be refused. */
export function ClosedDayNotice({ isWaiting }: ClosedDayNoticeProps) {
  const isForDirector = isDirector(useAuth().profile?.role)
  const correct = (
    <Link to="/sales-history" className={buttonClasses({ size: 'small' })}>
      Savdoni boshqarish
    </Link>
  )
  return (
    <Notice
      title="Bu kunning savdosi kiritilgan — smena yopilgan."
      icon={LockKeyhole}
      action={isForDirector && !isWaiting && isPathOpen('/sales-history') && correct}
    >
      {isWaiting ? 'U hali yuborilmagan. Xato bo‘lsa, qaytadan kiriting.' : !isForDirector && 'Xato bo‘lsa, direktorga ayting.'}
    </Notice>
  )
}
