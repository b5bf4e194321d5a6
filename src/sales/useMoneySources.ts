import { useBranches } from '#/core/query/referenceData'
import { DIRECTOR_SOURCE } from './sourceBranch'

export type SourceLimits = {
  /** The only branch that the user may choose. */
  lockedBranchId?: string | null
  hideDirector?: boolean
}

/** What `SourceBranchSelect` offers. */
export function useMoneySources({ lockedBranchId, hideDirector = false }: SourceLimits) {
  const { data, isPending, isError } = useBranches()
  const branches = (data ?? [])
    .filter(({ id }) => !lockedBranchId || id === lockedBranchId)
    .map(({ id, nom }) => ({ value: id, label: nom }))
  const director = { value: DIRECTOR_SOURCE, label: 'Direktordan', apart: branches.length > 0 }
  const options = hideDirector ? branches : [...branches, director]
  return {
    options,
    isPending,
    isFailed: isError && !data,
    /** A choice while it is offered: no money must move from where nobody sees it. */
    offered: (source: string) => (!data || options.some(({ value }) => value === source) ? source : ''),
  }
}
