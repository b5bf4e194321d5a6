import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { askUser } from '#/device/askUser'
import { type Application, startApplication } from '../../tests/application.ts'

let app: Application
let record: typeof import('./capture/recordAttendance')
let queue: typeof import('./attendanceQueue')
let store: typeof import('./capture/queueStore')
let readOwnSessions: typeof import('./ownSessions').readOwnSessions
let person: { user_id: string; branch_id: string }

const realFetch = globalThis.fetch
const start = Date.now() - 3 * 3600_000
/** So many minutes after the start. */
const at = (minutes: number) => new Date(start + minutes * 60_000).toISOString()
const setClock = (minutes: number) => vi.useFakeTimers({ toFake: ['Date'], now: start + minutes * 60_000 })
const goOnline = (onLine = true) => vi.stubGlobal('navigator', { onLine })
/** The backend runs in this process. Without a clock of its own it goes by the one that a test gives the phone. */
const setBackendClock = (now = '') => app.backend.database.owner.query(`select set_config('app.now', $1, false)`, [now])

beforeAll(async () => {
  app = await startApplication('employee')
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  record = await import('./capture/recordAttendance')
  queue = await import('./attendanceQueue')
  store = await import('./capture/queueStore')
  ;({ readOwnSessions } = await import('./ownSessions'))
  person = { user_id: app.pharmacy.employee.id, branch_id: app.pharmacy.branches[0] }
})
afterAll(() => app.close())

beforeEach(async () => {
  vi.useRealTimers()
  await setBackendClock()
  vi.stubGlobal('fetch', realFetch)
  goOnline()
  for (const key of ['clock_ahead_ms', 'clock_compared_at', 'arrival_clocks']) localStorage.removeItem(key)
  await app.backend.database.owner.exec('delete from attendance_location_logs; delete from attendance')
  for (const { client_event_id } of await store.listAttendanceEvents()) await store.deleteAttendanceEvent(client_event_id)
  await readOwnSessions(person.user_id)
})

async function rows() {
  const { rows } = await app.backend.database.owner.query<{ keldim_vaqt: Date; ketdim_vaqt: Date | null }>(
    'select keldim_vaqt, ketdim_vaqt from attendance order by keldim_vaqt',
  )
  return rows.map((row) => [row.keldim_vaqt.toISOString(), row.ketdim_vaqt?.toISOString() ?? null])
}
const seen = async () => (await readOwnSessions(person.user_id, '2026-01-01')).map((row) => [row.keldim_vaqt, row.ketdim_vaqt])
const setStatus = (status: string) =>
  app.backend.database.owner.query('update profiles set employee_status = $1 where user_id = $2', [status, person.user_id])
const sample = { latitude: 41, longitude: 69, accuracy: 9, distance_from_branch: 4, is_inside_radius: true, event_type: 'periodic' }

/** One shift without a network, with a sample in its middle. */
async function workOffline(from: number, to: number) {
  goOnline(false)
  setClock(from)
  const { attendance_id } = await record.recordCheckIn(person)
  setClock(from + 1)
  await record.recordLocationLog({ ...person, attendance_id, ...sample })
  setClock(to)
  await record.recordCheckOut({ ...person, attendance_id })
  goOnline()
}

test('a shift without a network is one row with the times of its taps', async () => {
  await workOffline(0, 12)
  expect(await seen()).toEqual([[at(0), at(12)]])
  expect(await queue.drainAttendanceQueue()).toEqual({ succeeded: 3, failed: 0, remaining: 0 })
  expect(await rows()).toEqual([[at(0), at(12)]])
  const { rows: logs } = await app.backend.database.owner.query('select created_at from attendance_location_logs')
  expect(logs).toEqual([{ created_at: new Date(at(1)) }])
})

test('what waits goes before a new check-in, which joins it while nobody answers', async () => {
  await workOffline(0, 12)
  vi.stubGlobal('fetch', async () => {
    throw new TypeError('Failed to fetch')
  })
  setClock(20)
  expect(await record.recordCheckIn(person)).toMatchObject({ was_online: false, created_at: at(20) })
  expect((await store.listAttendanceEvents()).map(({ attempts }) => attempts)).toEqual([0, 0, 0, 0])
  expect(await seen()).toEqual([
    [at(0), at(12)],
    [at(20), null],
  ])

  vi.stubGlobal('fetch', realFetch)
  setClock(30)
  await record.recordCheckOut({ ...person, attendance_id: null })
  await queue.drainAttendanceQueue()
  expect(await rows()).toEqual([
    [at(0), at(12)],
    [at(20), at(30)],
  ])
})

test('who is at work already gets that session, and nothing waits', async () => {
  const first = await record.recordCheckIn(person)
  const second = await record.recordCheckIn(person)
  expect(second).toMatchObject({ attendance_id: first.attendance_id, created_at: first.created_at, already_open: true })
  expect(await store.listAttendanceEvents()).toEqual([])
})

test('who says again that he comes, since his phone had ended the application at the tap, has come once', async () => {
  goOnline(false)
  setClock(0)
  const { attendance_id } = await record.recordCheckIn(person)
  setClock(1)
  expect(await record.recordCheckIn(person)).toMatchObject({ attendance_id, created_at: at(0) })
  expect(await store.listAttendanceEvents()).toHaveLength(1)
})

test('a finished shift is stored beside the one that another phone has opened since', async () => {
  await workOffline(0, 12)
  const { client } = app.pharmacy.employee
  setClock(60)
  await client.from('attendance').insert({ ...person, keldim_vaqt: at(60) })
  expect(await queue.drainAttendanceQueue()).toEqual({ succeeded: 2, failed: 0, remaining: 0 })
  expect(await rows()).toEqual([
    [at(0), at(12)],
    [at(60), null],
  ])
})

test('who comes with another phone, after one without a network, has worked once', async () => {
  goOnline(false)
  setClock(0)
  const { attendance_id } = await record.recordCheckIn(person)
  setClock(60)
  await app.pharmacy.employee.client.from('attendance').insert({ ...person, keldim_vaqt: at(60) })
  setClock(90)
  await record.recordCheckOut({ ...person, attendance_id })
  goOnline()
  await queue.drainAttendanceQueue()
  expect(await rows()).toEqual([
    [at(0), at(60)],
    [at(60), at(90)],
  ])
  expect(await store.listAttendanceEvents()).toEqual([])
})

const HOUR = 3600_000
const right = 0
const ahead = 3 * HOUR
const late = -HOUR / 2
const tenDaysBack = -240 * HOUR

/** Nine hours of work between two errors of the phone's clock. */
describe.each([
  ['right', right, right],
  ['three hours ahead', ahead, ahead],
  ['half an hour late', late, late],
  ['three hours ahead until noon', ahead, right],
  ['half an hour late until noon', late, right],
  ['ten days back', tenDaysBack, tenDaysBack],
  ['ten days back from noon', right, tenDaysBack],
])('a clock that is %s', (_, morning, evening) => {
  const cases = ['online', 'offline'].flatMap((come) => ['online', 'offline'].map((go) => [come, go]))
  test.each(cases)('comes %s, goes %s', async (come, go) => {
    const { owner } = app.backend.database
    async function be(hour: number, error: number, network?: string) {
      const now = start + hour * HOUR
      await setBackendClock(new Date(now).toISOString())
      vi.useFakeTimers({ toFake: ['Date'], now: now + error })
      goOnline(network === 'online')
    }
    await be(-8, morning, 'online')
    await (await import('./capture/phoneClock')).compareClocks()
    await be(0, morning, come)
    const { attendance_id } = await record.recordCheckIn(person)
    await be(1, morning, 'online')
    if (go === 'online') await queue.drainAttendanceQueue()
    await be(9, evening, go)
    await record.recordCheckOut({ ...person, attendance_id })
    await be(9.1, evening, 'online')
    await queue.drainAttendanceQueue()

    const { rows } = await owner.query<{ hours: number; needs_review: boolean }>(
      `select round(extract(epoch from ketdim_vaqt - keldim_vaqt) / 360)::float8 / 10 as hours, needs_review from attendance`,
    )
    expect(await store.listAttendanceEvents()).toEqual([])
    expect(rows).toHaveLength(1)
    if (!rows[0]?.needs_review) expect(rows[0]?.hours).toBe(9)
    // Who had a network, or a clock whose error is known, needs nobody's help.
    if ((come === 'online' && go === 'online') || morning === evening) expect(rows[0]?.needs_review).toBe(false)
  })
})

test('"Ketdim" ends the session that waits here, although the page still shows the one before', async () => {
  setClock(0)
  const { attendance_id } = await record.recordCheckIn(person)
  await app.backend.database.owner.query('update attendance set ketdim_vaqt = keldim_vaqt')
  goOnline(false)
  setClock(30)
  await record.recordCheckIn(person)
  setClock(90)
  await record.recordCheckOut({ ...person, attendance_id })
  goOnline()
  await queue.drainAttendanceQueue()
  expect((await rows()).at(-1)).toEqual([at(30), at(90)])
})

test('who came without a network and leaves with another phone, whose clock is late, loses nothing', async () => {
  goOnline(false)
  setClock(0)
  await record.recordCheckIn(person)
  goOnline()
  await queue.drainAttendanceQueue()
  localStorage.removeItem('arrival_clocks')
  await (await import('./capture/phoneClock')).compareClocks()
  const [session] = await readOwnSessions(person.user_id, '2026-01-01')
  await setBackendClock(at(120))
  setClock(90)
  await record.recordCheckOut({ ...person, attendance_id: session?.id })
  expect(await rows()).toEqual([[at(0), at(120)]])
})

test.each([
  ['late on its first day', 'answer to', null, -10],
  ['ahead on its first day', 'request of', null, 10],
  ['late since this morning', 'answer to', '0', -10],
])('a clock that is %s takes no hours when the %s the arrival gets lost', async (_, lost, known, error) => {
  if (known) localStorage.setItem('clock_ahead_ms', known)
  const be = async (minutes: number) => {
    await setBackendClock(at(minutes))
    setClock(minutes + error)
  }
  await be(10)
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (!url.includes('/attendance?')) return realFetch(url, init)
    await setBackendClock(at(10.01))
    if (lost === 'answer to') await realFetch(url, init)
    throw new TypeError('Failed to fetch')
  })
  const { attendance_id } = await record.recordCheckIn(person)
  vi.stubGlobal('fetch', realFetch)
  await queue.drainAttendanceQueue()
  await be(130)
  goOnline(false)
  await record.recordCheckOut({ ...person, attendance_id })
  await be(150)
  goOnline()
  await queue.drainAttendanceQueue()
  expect(await rows()).toEqual([[at(10), at(130)]])
})

test('a shift goes by the clock of its phone as long as nobody tells that the clock is late', async () => {
  await setBackendClock(at(40))
  await workOffline(0, 12)
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (url.includes('server_time')) throw new TypeError('Failed to fetch')
    return realFetch(url, init)
  })
  await queue.drainAttendanceQueue()
  expect(await rows()).toEqual([[at(0), at(12)]])
})

test('an arrival that the version before the update has sent by a late clock ends by the same clock', async () => {
  await setBackendClock(at(130))
  setClock(120)
  const { data } = await app.pharmacy.employee.client
    .from('attendance')
    .insert({ ...person, keldim_vaqt: at(0), client_event_id: crypto.randomUUID() })
    .select('id, client_event_id')
    .single()
    .throwOnError()
  localStorage.setItem('arrival_clocks', JSON.stringify([{ arrival: data.client_event_id, ahead: -600_000 }]))
  await record.recordCheckOut({ ...person, attendance_id: data.id })
  expect(await rows()).toEqual([[at(0), at(120)]])
})

test('a place that a phone with a late clock has kept lies among the others where it belongs', async () => {
  const { compareClocks } = await import('./capture/phoneClock')
  await setBackendClock(at(10))
  setClock(0)
  await compareClocks()
  const { attendance_id } = await record.recordCheckIn(person)
  goOnline(false)
  await record.recordLocationLog({ ...person, attendance_id, ...sample })
  goOnline()
  await queue.drainAttendanceQueue()
  const { rows: logs } = await app.backend.database.owner.query('select created_at from attendance_location_logs')
  expect(logs).toEqual([{ created_at: new Date(at(10)) }])
})

test('a phone that is put away while the backend tells its time does not take its sleep for an error of its clock', async () => {
  const { compareClocks } = await import('./capture/phoneClock')
  setClock(0)
  await compareClocks()
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const answer = await realFetch(url, init)
    setClock(60)
    return answer
  })
  await compareClocks()
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (url.includes('server_time')) throw new TypeError('Failed to fetch')
    return realFetch(url, init)
  })
  await workOffline(60, 90)
  await queue.drainAttendanceQueue()
  expect(await rows()).toEqual([[at(60), at(90)]])
})

test('a day that somebody makes up in the evening, with the clock set back, waits for review', async () => {
  await (await import('./capture/phoneClock')).compareClocks()
  await workOffline(-600, -120)
  vi.useRealTimers()
  await queue.drainAttendanceQueue()
  const { rows } = await app.backend.database.owner.query('select needs_review from attendance')
  expect(rows).toEqual([{ needs_review: true }])
})

describe('an end that the backend has only supposed', () => {
  const close = (status: string) =>
    app.backend.database.owner.query('update attendance set keldim_vaqt = $1, ketdim_vaqt = $2, auto_closed_at = $2, status = $3', [
      at(0),
      at(20),
      status,
    ])

  test('gives way to the own "Ketdim" that waited, on every phone of the person', async () => {
    const { attendance_id } = await record.recordCheckIn(person)
    await close('auto_closed_no_signal')
    goOnline(false)
    setClock(120)
    await record.recordCheckOut({ ...person, attendance_id })
    goOnline()
    expect((await seen()).map(([, end]) => end)).toEqual([at(120)])
    await queue.drainAttendanceQueue()
    expect(await rows()).toEqual([[at(0), at(120)]])
  })

  test('also when "Keldim" had no answer', async () => {
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      const answer = await realFetch(url, init)
      if (init.method === 'POST' && url.includes('/attendance?')) throw new TypeError('Failed to fetch')
      return answer
    })
    await record.recordCheckIn(person).catch(() => {})
    vi.stubGlobal('fetch', realFetch)
    await close('auto_closed_day_end')
    const [waiting] = await store.listAttendanceEvents()
    goOnline(false)
    setClock(120)
    await record.recordCheckOut({ ...person, attendance_id: store.localSessionId(waiting?.client_event_id ?? '') })
    expect(await store.listAttendanceEvents()).toMatchObject([{}, { attendance_id: null, check_in: waiting?.client_event_id }])
    goOnline()
    await queue.drainAttendanceQueue()
    expect(await rows()).toEqual([[at(0), at(120)]])
  })

  test('is taken back for whoever was there without a network all the time, as his phone tells later', async () => {
    const { attendance_id } = await record.recordCheckIn(person)
    await close('auto_closed_no_signal')
    goOnline(false)
    setClock(150)
    await record.recordLocationLog({ ...person, attendance_id, ...sample })
    vi.useRealTimers()
    const [latitude, longitude, accuracy] = [41.5, 69.5, 9]
    await app.backend.database.owner.query('update branches set lat = $1, lng = $2', [latitude, longitude])
    const getCurrentPosition = (done: (position: object) => void) => done({ coords: { latitude, longitude, accuracy }, timestamp: 1 })
    vi.stubGlobal('navigator', { onLine: true, geolocation: { getCurrentPosition } })
    const { tryReopenSignalSession } = await import('./tracker/reopenSession')
    void queue.drainAttendanceQueue()
    expect(await tryReopenSignalSession(person.user_id)).toBe(true)
    expect(await rows()).toEqual([[at(0), null]])
  })
})

test('an application that is ended while the backend is asked has kept the tap', async () => {
  vi.stubGlobal('fetch', () => new Promise(() => {}))
  setClock(0)
  void record.recordCheckIn(person).catch(() => {})
  await expect.poll(store.listAttendanceEvents).toMatchObject([{ type: 'check_in', created_at: at(0) }])
  vi.stubGlobal('fetch', realFetch)
  await queue.drainAttendanceQueue()
  expect(await rows()).toEqual([[at(0), null]])
})

test.each(['close_my_expired_sessions', '/attendance?'])(
  'who puts his phone away at the tap came and went then, and not when it sends "%s"',
  async (request) => {
    setClock(0)
    await setBackendClock(at(0))
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      if (url.includes(request)) {
        setClock(60)
        await setBackendClock(at(60))
      }
      return realFetch(url, init)
    })
    const { attendance_id } = await record.recordCheckIn(person)
    vi.stubGlobal('fetch', realFetch)
    await setBackendClock(at(120))
    const departure = record.recordCheckOut({ ...person, attendance_id })
    setClock(120)
    await departure
    expect(await rows()).toEqual([[at(0), at(60)]])
  },
)

test.each([
  ['looks for his position', async () => setClock(60)],
  ['asks him something', () => askUser('position', async () => setClock(60))],
])('who puts his phone away while it %s has not left when it wakes up', async (_, sleep) => {
  setClock(0)
  const { attendance_id: id } = await record.recordCheckIn(person)
  const { checkOut } = await import('./attendancePage/attendanceFlows')
  const { createAttendanceDeadline } = await import('./nativeTimeout')
  const getCurrentPosition = (done: (position: object) => void) =>
    sleep().then(() => done({ coords: { latitude: 41, longitude: 69, accuracy: 9 }, timestamp: 1 }))
  vi.stubGlobal('navigator', { onLine: true, geolocation: { getCurrentPosition } })
  const session = { ...person, id, keldim_vaqt: at(0), ketdim_vaqt: null, status: 'normal' }
  const signs = { onLocating: () => {}, onSaving: () => {}, onPermission: () => {} }
  const leaving = checkOut({ session, branch: undefined, sample: null }, createAttendanceDeadline(), signs)
  expect(await leaving).toMatchObject({ refusal: { title: 'GPS xatolik' } })
  expect(await rows()).toMatchObject([[expect.any(String), null]])
})

test('an arrival that was read back before its answer got lost stands once', async () => {
  const lose = () => Promise.reject(new TypeError('Failed to fetch'))
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const answer = await realFetch(url, init)
    if (init.method !== 'POST' || !url.includes('/attendance?')) return answer
    await readOwnSessions(person.user_id)
    vi.stubGlobal('fetch', lose)
    return lose()
  })
  await record.recordCheckIn(person)
  expect(await seen()).toHaveLength(1)
})

test('an arrival does not vanish in the session before it, whose end was refused once', async () => {
  setClock(0)
  const { attendance_id } = await record.recordCheckIn(person)
  await app.backend.database.owner.query('update attendance set keldim_vaqt = $1', [at(0)])
  const refused = new Response('{"message":"no"}', { status: 400 })
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => (init.method === 'PATCH' ? Promise.resolve(refused) : realFetch(url, init)))
  setClock(30)
  goOnline(false)
  await record.recordCheckOut({ ...person, attendance_id })
  goOnline()
  setClock(60)
  expect(await record.recordCheckIn(person)).toMatchObject({ was_online: false })
  vi.stubGlobal('fetch', realFetch)
  await queue.drainAttendanceQueue()
  expect(await rows()).toEqual([
    [at(0), at(30)],
    [at(60), null],
  ])
})

test('a departure that met no row is not taken for stored', async () => {
  await expect(record.recordCheckOut({ ...person, attendance_id: crypto.randomUUID() })).rejects.toThrow('not authorized')
})

test("a colleague's events wait for him, also those that a killed application was sending", async () => {
  await workOffline(0, 12)
  const events = await store.listAttendanceEvents()
  for (const event of events) await store.putAttendanceEvent({ ...event, synced: 'syncing' })
  const { backendClient } = app
  await backendClient.auth.setSession(app.pharmacy.manager.session)
  expect(await queue.drainAttendanceQueue()).toEqual({ succeeded: 0, failed: 0, remaining: 0 })
  expect(await readOwnSessions(app.pharmacy.manager.id)).toEqual([])
  await backendClient.auth.setSession(app.pharmacy.employee.session)
  expect(await queue.drainAttendanceQueue()).toMatchObject({ succeeded: 3 })
})

/** "+1" comes, "-1" goes and "*1" is where he was in that session; "-" goes as older applications noted it, "-s" leaves one that is known. */
test.each([
  ['+1 *1 -1 +2', '', '+1'],
  ['+1 *1 -1 +2', '+1 sent', '*1'],
  ['+1 *1 -1 +2', '+1 waiting', '+2'],
  ['+1 -1 -s', '+1 refused', '-s'],
  ['+1 -1 +2', '+1 unanswered', undefined],
  ['-1 +1', '', '+1'],
  ['-1 +1', '+1 sent', '-1'],
  ['-1 +2', '+2 waiting', '-1'],
  ['+1 - +2', '+1 waiting', '+2'],
  ['- +1', '+1 waiting', '-'],
  ['+1 -1', '+1 sent, -1 refused', undefined],
])('of %s, after %s, goes out %s', (line, before, next) => {
  const events = line.split(' ').map((client_event_id) => {
    const [kind, session] = client_event_id
    const type = kind === '+' ? 'check_in' : kind === '-' ? 'check_out' : 'location_log'
    const check_in = session && session !== 's' ? `+${session}` : null
    const attendance_id = session === 's' ? 's' : type === 'location_log' ? `local-${check_in}` : null
    return { type, client_event_id, check_in, attendance_id } as Parameters<typeof queue.nextStep>[0][number]
  })
  const done = before ? before.split(', ').map((one) => one.split(' ') as [string, 'sent']) : []
  expect(queue.nextStep(events, new Map(done))?.client_event_id).toBe(next)
})

test('an arrival that is refused ten times becomes a notice', async () => {
  goOnline(false)
  setClock(0)
  await record.recordCheckIn({ ...person, branch_id: app.pharmacy.id }) // no branch
  goOnline()
  for (let i = 0; i < 10; i++) expect(await queue.drainAttendanceQueue()).toMatchObject({ failed: 1, remaining: i < 9 ? 1 : 0 })
  const { listOutboxRecords } = await import('#/core/offline/outbox')
  const [notice] = await listOutboxRecords()
  expect(notice).toMatchObject({ status: 'conflict', user_id: person.user_id })
  const { text } = await queue.describeRefusedAttendance(notice as NonNullable<typeof notice>, 'xodim')
  expect(text).toMatch(/^\d\d\.\d\d\.\d{4} \d\d:\d\d: telefonda belgilangan «Keldim» yozilmadi/)
})

test('who can neither send nor keep his arrival is not told that it is kept', async () => {
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('The transaction was aborted', 'AbortError') // by a full disk
  })
  goOnline(false)
  await expect(record.recordCheckIn(person)).rejects.toThrow('Belgilanmadi')
  goOnline()
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  await expect(record.recordCheckIn(person)).rejects.toThrow('Belgilanmadi')
  vi.stubGlobal('fetch', realFetch)
  expect(await record.recordCheckIn(person)).toMatchObject({ was_online: true })
  vi.restoreAllMocks()
})

test('what somebody kept before he was frozen waits until he is back', async () => {
  await workOffline(0, 12)
  await setStatus('frozen')
  for (let attempt = 1; attempt <= 10; attempt++) await queue.drainAttendanceQueue()
  await setStatus('active')
  await queue.drainAttendanceQueue()
  expect(await rows()).toEqual([[at(0), at(12)]])
})

test('the "Ketdim" that waited counts although its author was frozen since', async () => {
  const { attendance_id } = await record.recordCheckIn(person)
  await app.backend.database.owner.query('update attendance set keldim_vaqt = $1', [at(0)])
  goOnline(false)
  setClock(120)
  await record.recordCheckOut({ ...person, attendance_id })
  goOnline()
  vi.useRealTimers()
  await setStatus('frozen')
  await queue.drainAttendanceQueue()
  await setStatus('active')
  await queue.drainAttendanceQueue()
  expect(await rows()).toEqual([[at(0), at(120)]])
})

test('what the backend refuses at the tap is not sent later', async () => {
  await setStatus('frozen')
  await expect(record.recordCheckIn(person)).rejects.toThrow()
  await setStatus('active')
  expect(await seen()).toEqual([])
  await queue.drainAttendanceQueue()
  expect(await rows()).toEqual([])
})

test('in simple mode nobody is checked out by the phone', async () => {
  localStorage.setItem('attendance_mode', 'simple')
  const { attendance_id } = await record.recordCheckIn(person)
  await record.recordCheckOut({ ...person, attendance_id, auto: true })
  expect(await rows()).toEqual([[expect.any(String), null]])
  expect(await store.listAttendanceEvents()).toEqual([])
})
