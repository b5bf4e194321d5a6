/** What a worker says first: its script is there. */
export const STARTED = 'started'
