import { expect, it } from 'vitest'
import { startBackend } from '../server.ts'
import { openEmptyData } from '../testDatabase.ts'
import { addPharmacy } from '../testPeople.ts'

it("ends the shift of whoever has left by his phone's services, unless everybody ends his own", async () => {
  const backend = await startBackend({ store: await openEmptyData() })
  const { employee, director, branches } = await addPharmacy(backend)
  const came = new Date(Date.now() - 3 * 3600_000)
  const left = new Date(Date.now() - 3600_000)
  const shift = { user_id: employee.id, branch_id: branches[0], keldim_vaqt: came }
  const { data } = await employee.client.from('attendance').insert(shift).select('id').single().throwOnError()
  const token = await employee.client.rpc('issue_attendance_device_token', { _attendance_id: data.id, _device_id: 'phone' })
  const tell = async (body: unknown) => {
    const headers = { 'x-device-token': token.data, apikey: backend.anonKey }
    return (await fetch(`${backend.url}/functions/v1/attendance-native-event`, { method: 'POST', headers, body: JSON.stringify(body) }))
      .status
  }
  const ended = async () => (await director.client.from('attendance').select('ketdim_vaqt, status').single().throwOnError()).data

  const exit = { type: 'exit', at: left.toISOString() }
  const setting = director.client.from('app_settings')
  await setting.insert({ key: 'attendance_mode', value: { mode: 'simple' } }).throwOnError()
  expect([await tell({ type: 'heartbeat' }), await tell(exit), await ended()]).toEqual([200, 200, { ketdim_vaqt: null, status: 'normal' }])
  await setting
    .update({ value: { mode: 'strict' } })
    .eq('key', 'attendance_mode')
    .throwOnError()
  expect([await tell(exit), await tell(exit)]).toEqual([200, 401])
  const end = await ended()
  expect([Date.parse(end?.ketdim_vaqt), end?.status]).toEqual([left.getTime(), 'auto_checkout'])
  const { data: told } = await director.client.from('notifications').select('title').throwOnError()
  expect(told).toEqual([{ title: '🚨 Avto chiqish' }])
  await backend.close()
})
