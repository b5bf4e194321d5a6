/** The choice of the director's own money, in place of a branch id. */
export const DIRECTOR_SOURCE = '__director__'

export type SourceBranch = { source: 'director' | 'branch'; branchId: string | null }

/** What a form stores for the choice in `SourceBranchSelect`. */
export function parseSourceBranch(value: string): SourceBranch {
  return value === DIRECTOR_SOURCE ? { source: 'director', branchId: null } : { source: 'branch', branchId: value || null }
}
