import { useSearchParams } from 'react-router'
import { type DayKey, isValidIsoDate } from '#/core/days'
import { useBranches } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { useToday } from '#/core/useToday'

/** Which day of which branch is shown. Everybody but the director sees his own branch, whatever the address says. */
export function useReportAddress() {
  const today = useToday()
  const { profile } = useAuth()
  const branches = useBranches()
  const [parameters, setParameters] = useSearchParams()

  const askedDay = parameters.get('date') ?? ''
  const askedBranch = branches.data?.find(({ id }) => id === parameters.get('branch')) ?? branches.data?.[0]
  const show = (name: 'date' | 'branch', value: string) =>
    setParameters(
      (current) => {
        current.set(name, value)
        current.delete('_t') // links carry it so that the same one opens anew
        return current
      },
      { replace: true },
    )

  const branchId = (isDirector(profile?.role) ? askedBranch?.id : profile?.branch_id) ?? ''
  return {
    day: isValidIsoDate(askedDay) ? askedDay : today,
    branchId,
    /** Not only until the list has come. */
    hasNoBranch: !branchId && branches.data !== undefined,
    isAwaitingBranch: !branchId && branches.isPending,
    showDay: (day: DayKey) => show('date', day),
    showBranch: (id: string) => show('branch', id),
  }
}
