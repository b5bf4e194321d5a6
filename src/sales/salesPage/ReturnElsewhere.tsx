import { Undo2 } from 'lucide-react'
import { Link } from 'react-router'
import { buttonClasses } from '#/core/ui/Button'
import { Notice } from '#/core/ui/Notice'

export const RETURN_ELSEWHERE = 'Qaytarib olingan tovarni "Xarajatlar" sahifasida kiriting'

/** The sale of the day stands, and takes no return any more. */
export function ReturnElsewhere() {
  const open = (
    <Link to="/expenses" className={buttonClasses({ size: 'small' })}>
      Xarajatlar
    </Link>
  )
  return <Notice title={RETURN_ELSEWHERE} icon={Undo2} action={open} />
}
