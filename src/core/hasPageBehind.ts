/**
 * Whether a step back stays inside the application. The length of the history does not tell: it also counts the pages ahead,
 * and those of other sites. The router numbers its own entries from 0.
 */
export const hasPageBehind = (): boolean => window.history.state?.idx > 0
