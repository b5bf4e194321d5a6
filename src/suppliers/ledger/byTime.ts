type Dated = { sana: string; created_at: string }

const byText = (one: string, other: string) => (one === other ? 0 : one < other ? -1 : 1)

/** Sorts ledger rows by their day, and within a day by the moment when they were entered: the oldest first. */
export const byTime = (one: Dated, other: Dated): number => byText(one.sana, other.sana) || byText(one.created_at, other.created_at)
