/** What is about to be stored, as far as it tells whether it was tried before. */
export type Entered = {
  form: string
  /** The same for equal entries alone. */
  print: string
  /** Whom or what the record is about. */
  about: string
  /** One filling-in of the form: from the first letter until the entry stands, also when it is taken up again from its draft. */
  sheet: string
}

/** An entry that was sent and is not known to stand, with all that it has been since. */
export type Attempt = { id: string; form: string; about: string; prints: readonly string[]; sheets: readonly string[]; at: number }

const MAX_AGE_MS = 24 * 60 * 60 * 1000

export const isFresh = ({ at }: Attempt, now: number): boolean => now - at <= MAX_AGE_MS

/**
 * The attempt whose record this entry is: an equal one, wherever it was typed again, or else the one that was corrected on the same
 * sheet and is still about the same. What a form's records are about may change with a release, so equal ones are found without it.
 */
export function findAttempt(attempts: readonly Attempt[], { form, about, print, sheet }: Entered): Attempt | undefined {
  const candidates = attempts.filter((attempt) => attempt.form === form).sort((a, b) => b.at - a.at)
  return (
    candidates.find(({ prints }) => prints.includes(print)) ??
    candidates.find((attempt) => attempt.about === about && attempt.sheets.includes(sheet))
  )
}

/** The attempt as it is once this entry, too, was sent under its id. */
export function addEntry(id: string, earlier: Attempt | undefined, { form, about, print, sheet }: Entered, now: number): Attempt {
  const add = (all: readonly string[] = [], one: string) => [...new Set([...all, one])]
  return { id, form, about, prints: add(earlier?.prints, print), sheets: add(earlier?.sheets, sheet), at: now }
}
