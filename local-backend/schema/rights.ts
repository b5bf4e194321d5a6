/** Who of the pharmacy may do something: "branch" is the staff of the record's branch, "manager" its manager, "managers" those of all. */
export type Who = 'everybody' | 'branch' | 'managers' | 'manager' | 'director' | 'nobody'

/**
 * What holds for a person's own record and for a colleague's; one word when it is the same. The third stands where it is neither of them
 * for what he writes about a colleague: a manager pays his people, and not himself.
 */
type Right = Who | [own: Who, colleagues: Who, written?: Who]

/** The rights on an area's tables, as `<area>.rights.ts` tells them. What is left out nobody may do. */
export type Rights = Record<
  string,
  {
    read: Right
    insert?: Right
    update?: Right
    delete?: Right
    /** The columns that nobody reads here. */
    hidden?: string
    /** The columns that may be sent. */
    inserted?: string
    updated?: string
    /** What the record must hold where a right asks for it. */
    record?: Record<string, unknown>
  }
>
