/** Whether so much time has gone by since a moment that this device has noted. A clock that was set back must not put it off. */
export const hasPassed = (ms: number, since: number, now = Date.now()): boolean => Math.abs(now - since) >= ms
