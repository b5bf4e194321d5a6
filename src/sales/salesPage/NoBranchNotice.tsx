import { Store } from 'lucide-react'
import { Link } from 'react-router'
import { isPathOpen } from '#/core/openPaths'
import { useBranches } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { buttonClasses } from '#/core/ui/Button'
import { Notice } from '#/core/ui/Notice'

/** A sale belongs to a branch. Who has none, as the director of a new pharmacy, is told before he types in vain. */
export function NoBranchNotice() {
  const { profile } = useAuth()
  const { data: branches } = useBranches()
  if (profile && !isDirector(profile.role) && !profile.branch_id) {
    return (
      <Notice title="Sizga filial biriktirilmagan" icon={Store}>
        Savdo filial nomiga yoziladi. Direktorga ayting.
      </Notice>
    )
  }
  if (!isDirector(profile?.role) || branches?.length !== 0) return null
  const addBranch = (
    <Link to="/branches" className={buttonClasses({ size: 'small' })}>
      Filial qo‘shish
    </Link>
  )
  return (
    <Notice title="Filial hali yo‘q" icon={Store} action={isPathOpen('/branches') && addBranch}>
      Savdo filial nomiga yoziladi. Avval filial qo‘shing.
    </Notice>
  )
}
