import type { Rights } from '../rights.ts'

export const rights: Rights = {
  attendance: {
    read: ['everybody', 'manager'],
    insert: ['everybody', 'nobody'],
    update: ['everybody', 'nobody'],
    inserted: 'user_id branch_id keldim_vaqt ketdim_vaqt auto_checkout status source readiness needs_review client_event_id',
    updated: 'ketdim_vaqt status auto_checkout needs_review',
  },
  attendance_location_logs: {
    record: { attendance_id: '00000000-0000-4000-8000-00000000000a' },
    read: ['everybody', 'manager'],
    insert: ['everybody', 'nobody'],
    inserted: `user_id attendance_id latitude longitude accuracy distance_from_branch is_inside_radius event_type battery_pct network_type
      gps_enabled client_event_id created_at`,
  },
  attendance_signal_gaps: { read: ['everybody', 'manager'] },
  attendance_gps_consents: { read: ['everybody', 'nobody'], insert: ['everybody', 'nobody'], inserted: 'user_id version' },
}
