import { DAY_MS } from '#/core/days'

/** What is about to be stored, as far as it tells whether it was tried before. */
type Entered = {
  form: string
  /** The same for equal entries alone: as this release makes them, and as the one before did. */
  prints: readonly string[]
  /** Whom or what the record is about. Nothing where a form has one record at a time, whatever is corrected. */
  about?: string
  /** One filling-in of the form: from the first letter until the entry stands, also when it is taken up again from its draft. */
  sheet: string
}

/** An entry that was sent and is not known to stand, with all that it has been since. */
export type Attempt = Omit<Entered, 'sheet'> & { id: string; sheets: readonly string[]; at: number }

const MAX_AGE_MS = DAY_MS

export const isFresh = ({ at }: Attempt, now: number): boolean => now - at <= MAX_AGE_MS

/**
 * The attempt whose record this entry is: an equal one, wherever it was typed again, or else the one that was corrected on the same
 * sheet and is still about the same.
 */
export function findAttempt(attempts: readonly Attempt[], { form, about, prints, sheet }: Entered): Attempt | undefined {
  const candidates = attempts.filter((attempt) => attempt.form === form).sort((a, b) => b.at - a.at)
  const isStillAboutIt = (attempt: Attempt) => about === undefined || about === attempt.about
  return (
    candidates.find((attempt) => attempt.prints.some((print) => prints.includes(print))) ??
    candidates.find((attempt) => attempt.sheets.includes(sheet) && isStillAboutIt(attempt))
  )
}

/** The attempt as it is once this entry, too, was sent under its id. */
export function addEntry(id: string, earlier: Attempt | undefined, { form, about, prints, sheet }: Entered, now: number): Attempt {
  const join = (all: readonly string[] = [], more: readonly string[]) => [...new Set([...all, ...more])]
  return { id, form, about, prints: join(earlier?.prints, prints), sheets: join(earlier?.sheets, [sheet]), at: now }
}
