import type { Rights } from '../rights.ts'

const printer = 'user_id device_id branch_id printer_name printer_address paper_width status last_checked_at last_printed_at'

export const rights: Rights = {
  device_tokens: { read: ['everybody', 'nobody'], update: ['everybody', 'nobody'], updated: 'is_active' },
  printer_devices: {
    read: ['everybody', 'manager'],
    insert: ['everybody', 'nobody'],
    update: ['everybody', 'nobody'],
    inserted: printer,
    updated: printer,
  },
  telegram_backups: { read: 'director' },
  module_guides: { read: 'everybody' },
  v_archive_items: { read: 'director' },
}
