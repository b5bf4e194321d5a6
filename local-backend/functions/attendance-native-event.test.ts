import { afterAll, beforeAll, expect, it } from 'vitest'
import { type RunningBackend, startBackend } from '../server.ts'
import { openEmptyData } from '../testDatabase.ts'
import { addPharmacy } from '../testPeople.ts'

let backend: RunningBackend

beforeAll(async () => {
  backend = await startBackend({ store: await openEmptyData() })
})
afterAll(() => backend.close())

/** Somebody came three hours ago with a phone whose services report. */
async function startShift() {
  const { employee, director, branches } = await addPharmacy(backend)
  await backend.database.owner.query('update branches set lat = 41.3111, lng = 69.2797 where id = $1', [branches[0]])
  const shift = { user_id: employee.id, branch_id: branches[0], keldim_vaqt: hoursAgo(3) }
  const { data } = await employee.client.from('attendance').insert(shift).select('id').single().throwOnError()
  const token = await employee.client.rpc('issue_attendance_device_token', { _attendance_id: data.id, _device_id: 'phone' })
  const tell = async (event: unknown) => {
    const headers = { 'x-device-token': token.data, apikey: backend.anonKey }
    return (await fetch(`${backend.url}/functions/v1/attendance-native-event`, { method: 'POST', headers, body: JSON.stringify(event) }))
      .status
  }
  const read = async (columns: string): Promise<Record<string, unknown>> =>
    (await director.client.from('attendance').select(columns).single<Record<string, unknown>>().throwOnError()).data
  return { director, tell, read }
}
const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString()

it('keeps what the phone tells of battery and place, and of places only a few', async () => {
  const { director, tell, read } = await startShift()
  const there = { type: 'heartbeat', latitude: 41.3111, longitude: 69.2797, accuracy: 10, battery: 0, bubble: true }
  for (const event of [there, there, { type: 'heartbeat', latitude: 'x', battery: 500 }, { ...there, latitude: 41.3138 }])
    expect(await tell(event)).toBe(200)
  expect(await read('hb_battery_pct, bubble_active, presence_state, signal_state')).toEqual({
    ...{ hb_battery_pct: 0, bubble_active: true, presence_state: 'outside', signal_state: 'ok' },
  })
  const logs = director.client.from('attendance_location_logs').select('distance_from_branch, is_inside_radius').order('created_at')
  expect((await logs.throwOnError()).data).toEqual([
    { distance_from_branch: 0, is_inside_radius: true },
    { distance_from_branch: 300, is_inside_radius: false },
  ])
})

it('ends the shift of whoever has left by his phone, unless everybody ends his own', async () => {
  const { director, tell, read } = await startShift()
  const exit = { type: 'exit', at: hoursAgo(1) } // although the phone speaks to the server in between
  const setMode = (mode: string) =>
    director.client
      .from('app_settings')
      .upsert({ key: 'attendance_mode', value: { mode } }, { onConflict: 'pharmacy_id,key' })
      .throwOnError()
  await setMode('simple')
  expect([await tell(exit), await read('ketdim_vaqt, status')]).toEqual([200, { ketdim_vaqt: null, status: 'normal' }])
  await setMode('strict')
  expect([await tell(exit), await tell(exit)]).toEqual([200, 401])
  const { ketdim_vaqt, ...end } = await read('ketdim_vaqt, status, needs_review')
  expect([new Date(`${ketdim_vaqt}`).toISOString(), end]).toEqual([exit.at, { status: 'auto_checkout', needs_review: true }])
  const { data: told } = await director.client.from('notifications').select('title').throwOnError()
  expect(told).toEqual([{ title: '🚨 Avto chiqish' }])
})
