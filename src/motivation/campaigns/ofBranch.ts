type OfBranch<Query> = { eq(column: 'branch_id', value: string): Query }

/** Narrows a read to one branch; without a branch it stays that of all. */
export const ofBranch = <Query extends object>(query: Query, branchId: string | null): Query =>
  branchId ? (query as unknown as OfBranch<Query>).eq('branch_id', branchId) : query
