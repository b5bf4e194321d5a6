import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { openTemporaryData } from '../dataFolder.ts'
import { openTestDatabase } from '../testDatabase.ts'
import { type Backend, functionsHandler } from './functions.ts'
import { startJobs } from './jobs.ts'

let test: Awaited<ReturnType<typeof openTestDatabase>>
const log = vi.spyOn(console, 'error').mockImplementation(() => {})

beforeAll(async () => {
  test = await openTestDatabase(await openTemporaryData('schema'))
})
afterAll(() => test.close())

it('runs jobs at the start and again on their interval, whatever becomes of the others', async () => {
  const { owner } = test.database
  await owner.exec(`
    truncate gateway.jobs;
    create table app.runs (at timestamptz default clock_timestamp());
    create function app.works() returns void language sql security definer as 'insert into app.runs default values';
    create function app.fails() returns void language plpgsql as 'begin raise exception $$no$$; end';
    insert into gateway.jobs values ('app.fails', 1), ('app.works', 1)`)
  const stop = await startJobs(test.database)
  const runs = async () => (await owner.query('select from app.runs')).rows.length
  await expect.poll(runs).toBe(2)
  expect(log).toHaveBeenCalledWith('Job fails: P0001 no')
  stop()
})

it('keeps the inside of a failed server function to itself, and its parameters out of the log', async () => {
  const error = Object.assign(new Error('secret'), { code: '22021', params: ['key'] })
  const broken = { database: { as: () => Promise.reject(error) } } as unknown as Backend
  const body = JSON.stringify({ code: '123456', login: 'ali', password: 'parol-123' })
  const request = new Request('http://localhost/functions/v1/volmira-login', { method: 'POST', body })
  const answer = await functionsHandler(broken)(request, { role: 'anon' })
  expect([answer.status, await answer.text()]).toEqual([500, expect.not.stringContaining('secret')])
  expect(log).toHaveBeenLastCalledWith('Function volmira-login: 22021 secret')
})
