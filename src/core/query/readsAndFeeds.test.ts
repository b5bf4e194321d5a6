import { type AddressInfo, createServer } from 'node:net'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import type { RunningBackend } from '../../../local-backend/server.ts'
import type { Pharmacy } from '../../../local-backend/testPeople.ts'
import { type Application, startApplication } from '../../../tests/application.ts'

let application: Application
let backend: RunningBackend
let pharmacy: Pharmacy
const sockets: WebSocket[] = []
/** Takes connections and never answers. */
const silence = createServer().listen(0, '127.0.0.1')
let isSilent = false

class WatchedSocket extends WebSocket {
  constructor(address: string) {
    super(isSilent ? `ws://127.0.0.1:${(silence.address() as AddressInfo).port}` : address)
    sockets.push(this)
  }
}

beforeAll(async () => {
  vi.stubGlobal('WebSocket', WatchedSocket)
  application = await startApplication()
  ;({ backend, pharmacy } = application)
})
afterAll(() => application.close())

const run = (sql: string, values: unknown[] = []) => backend.database.owner.query(sql, values)

test('one read of the branches serves screens with and without the archived ones', async () => {
  const { queryClient } = await import('./queryClient')
  const { activeBranches, branchesQuery, currentProfiles, profilesLiteQuery } = await import('./referenceData')
  await run('update branches set archived_at = now() where id = $1', [pharmacy.branches[1]])
  const branches = await queryClient.fetchQuery(branchesQuery)
  expect(branches.map((branch) => branch.nom)).toEqual(['Chilonzor', 'Yunusobod'])
  expect(activeBranches(branches).map((branch) => branch.nom)).toEqual(['Chilonzor'])

  await run(`update profiles set employee_status = 'deleted' where user_id = $1`, [pharmacy.employee.id])
  const staff = await queryClient.fetchQuery(profilesLiteQuery)
  expect(staff.map((profile) => profile.role)).toEqual(['direktor', 'menejer', 'xodim'])
  expect(currentProfiles(staff).map((profile) => profile.role)).toEqual(['direktor', 'menejer'])
})

test('the pharmacy, its logo and its switches come from the backend and stay known without it', async () => {
  const { backendClient } = application
  const { queryClient } = await import('./queryClient')
  const { getDirectorName, getPharmacyName, tenantRecordQuery } = await import('#/core/session/pharmacy')
  const { getCachedLogoUrl, pharmacyLogoQuery } = await import('#/core/session/pharmacyLogo')
  const { moduleSwitchesQuery } = await import('#/core/session/modules')

  await queryClient.fetchQuery(tenantRecordQuery(pharmacy.director.id))
  expect([getPharmacyName(), getDirectorName()]).toEqual(['Shifo', expect.stringMatching(/^direktor /)])

  const settings = [
    { key: 'pharmacy_logo', value: { path: 'a/logo_1.png' } },
    { key: 'modules', value: { motivation: false } },
  ]
  await backendClient.from('app_settings').upsert(settings, { onConflict: 'pharmacy_id,key' }).throwOnError()
  const logo = `${backend.url}/storage/v1/object/public/pharmacy-logos/a/logo_1.png`
  expect(await queryClient.fetchQuery(pharmacyLogoQuery)).toBe(logo)
  expect(await queryClient.fetchQuery(moduleSwitchesQuery)).toEqual({ motivation: false, doctors: true, customer_relations: true })

  const offline = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('fetch failed'))
  const again = { staleTime: 0, retry: false }
  expect(await queryClient.fetchQuery({ ...pharmacyLogoQuery, ...again })).toBe(logo)
  expect(getCachedLogoUrl()).toBe(logo)
  await expect(queryClient.fetchQuery({ ...moduleSwitchesQuery, ...again })).rejects.toThrow('fetch failed')
  offline.mockRestore()
})

test('an answer that comes after the account has changed does not rename the next pharmacy', async () => {
  const { getPharmacyName, saveCachedPharmacy, tenantRecordQuery } = await import('#/core/session/pharmacy')
  const read = tenantRecordQuery('ali').queryFn as (context: { signal: AbortSignal }) => Promise<unknown>
  saveCachedPharmacy({ id: 'b', name: 'Boshqa', code: '123456' })
  expect(await read({ signal: AbortSignal.abort() })).toMatchObject({ pharmacy: { name: 'Shifo' } })
  expect(getPharmacyName()).toBe('Boshqa')
})

test('a change feed reports changes, also those from before it stood and those that fell into a lost connection', async () => {
  const { queryClient } = await import('./queryClient')
  const { watchTable } = await import('./changeFeed')
  const { unreadNotificationsQuery } = await import('./useUnreadNotificationsCount')
  const { id } = pharmacy.director
  const notify = () =>
    run('insert into notifications (pharmacy_id, user_id, title, message) values ($1, $2, $3, $3)', [pharmacy.id, id, 'Salom'])
  const count = () => queryClient.fetchQuery({ ...unreadNotificationsQuery(id), staleTime: 0 })

  const changed = vi.fn()
  const stop = watchTable('notif-unread', { table: 'notifications', filter: `user_id=eq.${id}` }, changed)
  const endOfPause = () => new Promise((resolve) => setTimeout(resolve, 1300))
  await notify()
  await expect.poll(() => changed).toHaveBeenCalled()
  await endOfPause()
  changed.mockClear()
  await notify()
  await expect.poll(() => changed).toHaveBeenCalledTimes(1)
  const before = await count()

  await endOfPause()
  changed.mockClear()
  for (const socket of sockets) socket.terminate()
  await notify()
  expect(await count()).toBe(before + 1)
  expect(changed).not.toHaveBeenCalled()
  await expect.poll(() => changed).toHaveBeenCalledTimes(1)

  stop()
  await notify()
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(changed).toHaveBeenCalledTimes(1)
})

test('a change feed goes on although nobody has answered its new connection', async () => {
  const { watchTable } = await import('./changeFeed')
  const changed = vi.fn()
  const stop = watchTable('feed-again', { table: 'branches' }, changed)
  await expect.poll(() => changed).toHaveBeenCalled()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const later = <T>(answer: () => T) => expect.poll(() => vi.advanceTimersByTimeAsync(1000).then(answer))

  const before = sockets.length
  isSilent = true
  for (const socket of sockets) socket.terminate()
  await later(() => sockets.length).toBe(before + 1)
  isSilent = false
  changed.mockClear()
  await later(() => changed).toHaveBeenCalled()
  vi.useRealTimers()
  stop()
})
