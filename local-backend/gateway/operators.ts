import type { Transaction } from '../database.ts'

/** Whether the SMS operators, the push service and Telegram get anything. Only the embedded database plays their part; a server has none yet. */
export const reachesOperators = async (tx: Transaction): Promise<boolean> =>
  (await tx.query('select where plays_operators()')).rows.length > 0
