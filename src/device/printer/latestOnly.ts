/** Messages of the printer replace each other: the one before speaks of a state that is over. */
export const latestOnly = { id: 'printer' }
