import { expect, test } from 'vitest'
import { classifySyncError } from './classifySyncError'

test.each([
  ['a row that is there already', { code: '23505', message: 'duplicate key value violates "idx_sales_branch_day"' }, 'done'],
  ['a procedure that met its own record', { code: 'P0001', message: 'client_event_id seen before' }, 'done'],
  ['a row rule', { code: '42501', message: 'new row violates row-level security policy' }, 'conflict'],
  ['a check', { code: '23514', message: 'sales_manfiy_check' }, 'conflict'],
  ['a rule known by its words only', new Error('Kredit limiti: LIMIT oshdi'), 'conflict'],
  ['a backend without the column', { code: 'PGRST204', message: "Could not find the 'client_event_id' column of 'sales'" }, 'retry'],
  ['a column missing in the database', { code: '42703', message: 'column sales.client_event_id does not exist' }, 'retry'],
  ['a broken token', { code: 'PGRST301', message: 'No suitable key was found' }, 'retry'],
  ['an expired token', { code: 'PGRST303', message: 'JWT expired' }, 'retry'],
  ['an overloaded proxy', { status: 429, message: 'rate limit exceeded' }, 'retry'],
  ['no network', new TypeError('Failed to fetch'), 'retry'],
])('%s', (_name, error, resolution) => {
  expect(classifySyncError(error, 'CREATE_SALE').resolution).toBe(resolution)
  const dropped = resolution === 'conflict' ? 'done' : resolution
  expect(classifySyncError(error, 'CREATE_REQUEST').resolution).toBe(dropped)
})
