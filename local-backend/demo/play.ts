import type { Database } from '../database.ts'
import type { Accounts } from '../gateway/accounts.ts'

/** Fills an empty database with the demo pharmacy. */
export async function playDemo(_database: Database, _accounts: Accounts): Promise<void> {}
