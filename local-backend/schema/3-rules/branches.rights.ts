import type { Rights } from '../rights.ts'

const expired = 'id branch_id year month amount sana note created_by'

export const rights: Rights = {
  branches: {
    read: 'everybody',
    insert: 'director',
    update: 'director',
    inserted: 'id nom lat lng work_start work_end',
    updated: 'nom lat lng image_url work_start work_end',
  },
  branch_events: { read: 'director' },
  branch_assets: { read: 'manager' },
  branch_asset_logs: { read: 'manager' },
  expired_products: { read: 'manager', insert: 'manager', update: 'manager', inserted: expired, updated: expired },
  branch_public_info: {
    read: 'manager',
    update: 'manager',
    updated: 'public_id display_name image_url address phone work_hours_text about_text lat lng qr_regenerated_at',
  },
  customer_submissions: { read: 'manager', update: 'manager', updated: 'read_at status is_read' },
}
