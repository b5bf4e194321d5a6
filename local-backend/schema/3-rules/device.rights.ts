import type { Rights } from '../rights.ts'

export const rights: Rights = {
  device_tokens: { read: ['everybody', 'nobody'] },
  printer_devices: { read: ['everybody', 'manager'] },
  telegram_backups: { read: 'director' },
  module_guides: { read: 'everybody' },
  v_archive_items: { read: 'director' },
}
