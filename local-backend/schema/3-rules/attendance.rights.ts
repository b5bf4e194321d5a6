import type { Rights } from '../rights.ts'

export const rights: Rights = {
  attendance: { read: ['everybody', 'manager'] },
  attendance_location_logs: { read: ['everybody', 'manager'] },
  attendance_signal_gaps: { read: ['everybody', 'manager'] },
  attendance_gps_consents: { read: ['everybody', 'nobody'] },
}
