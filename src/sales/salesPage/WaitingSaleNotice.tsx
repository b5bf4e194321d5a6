import { LockKeyhole } from 'lucide-react'
import { fmtSom } from '#/core/numberFormat'
import { Notice } from '#/core/ui/Notice'

/** The day's sale is still on this phone alone: its author may enter it anew. */
export function WaitingSaleNotice({ total }: { total: number }) {
  return (
    <Notice title="Bu kunning savdosi kiritilgan — smena yopilgan." icon={LockKeyhole}>
      {fmtSom(total)} hali yuborilmagan. Xato bo'lsa, qaytadan kiriting: yangisi uning o'rnini oladi.
    </Notice>
  )
}
