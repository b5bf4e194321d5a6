import { beforeEach, expect, test, vi } from 'vitest'
import { recordCheckOut, recordLocationLog } from '../capture/recordAttendance'
import { clearGeofenceState, processGeofenceSample } from './exitMachine'

vi.mock('../capture/recordAttendance', () => ({ recordCheckOut: vi.fn(), recordLocationLog: vi.fn(async () => {}) }))

const session = { user_id: 'a', branch_id: 'b', attendance_id: 's' }
const heard: string[] = []
const handlers = {
  onPendingExit: () => heard.push('pending'),
  onExitCancelled: () => heard.push('cancelled'),
  onAutoCheckout: () => heard.push('out'),
}
const start = Date.parse('2026-09-10T09:00:00+05:00')

/** So many minutes after the start, so far from the branch. */
async function beAt(minutes: number, distance: number, event_type = 'periodic') {
  vi.setSystemTime(start + minutes * 60_000)
  const place = { latitude: 41 + distance / 111_195, longitude: 69, accuracy: 10, distance_from_branch: distance }
  await processGeofenceSample({ ...session, ...place, is_inside_radius: distance <= 100, event_type }, handlers)
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] })
  clearGeofenceState(session)
  heard.length = 0
  vi.clearAllMocks()
})

test('who is back within three minutes goes on working', async () => {
  await beAt(0, 300)
  await beAt(2.9, 300)
  await beAt(3, 20)
  await beAt(4, 300)
  expect(heard).toEqual(['pending', 'cancelled', 'pending'])
  expect(recordCheckOut).not.toHaveBeenCalled()
})

test('a phone that wakes up at home in the evening does not take that for the end of work', async () => {
  await beAt(0, 300)
  await beAt(180, 9000)
  expect(heard).toEqual(['pending', 'pending'])
  expect(recordCheckOut).not.toHaveBeenCalled()
})

test('a check-out that could be neither sent nor kept is tried again', async () => {
  vi.mocked(recordCheckOut).mockRejectedValueOnce(new Error('full'))
  await beAt(0, 300)
  await expect(beAt(3, 300)).rejects.toThrow('full')
  expect(heard).toEqual(['pending'])
  await beAt(4, 300)
  await beAt(5, 300)
  expect(heard).toEqual(['pending', 'out'])
  expect(recordCheckOut).toHaveBeenCalledTimes(2)
})

test('a phone that lies still leaves one regular sample in four minutes', async () => {
  await beAt(0, 10)
  await beAt(2, 13)
  await beAt(2, 16)
  await beAt(3, 16, 'resume')
  await beAt(6.9, 16)
  await beAt(7.1, 16)
  await beAt(-20, 16) // somebody has set its clock back
  expect(vi.mocked(recordLocationLog).mock.calls.map(([sample]) => sample.distance_from_branch)).toEqual([10, 16, 16, 16, 16])
})
