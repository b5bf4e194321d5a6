import { Store } from 'lucide-react'
import { Link } from 'react-router'
import { useBranches } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { buttonClasses } from '#/core/ui/Button'
import { Notice } from '#/core/ui/Notice'

/** A sale and an expense belong to a branch, and a new pharmacy has none yet: its director is told before he types in vain. */
export function NoBranchNotice({ entry }: { entry: 'Savdo' | 'Xarajat' }) {
  const { profile } = useAuth()
  const { data: branches } = useBranches()
  if (!isDirector(profile?.role) || branches?.length !== 0) return null
  const addBranch = (
    <Link to="/branches?yangi" className={buttonClasses({ size: 'small' })}>
      Filial qo‘shish
    </Link>
  )
  return (
    <Notice title="Filial hali yo‘q" icon={Store} action={addBranch}>
      {entry} filial nomiga yoziladi. Avval filial qo‘shing.
    </Notice>
  )
}
