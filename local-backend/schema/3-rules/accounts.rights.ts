import type { Rights } from '../rights.ts'

const client = 'user_id device_id platform app_version version_code last_seen_at config_backend_url'

export const rights: Rights = {
  pharmacies: { read: 'everybody', hidden: 'director_name' },
  app_settings: {
    read: 'everybody',
    insert: 'director',
    update: 'director',
    delete: 'director',
    inserted: 'key value updated_at',
    updated: 'key value updated_at',
  },
  app_clients: {
    read: ['everybody', 'nobody'],
    insert: ['everybody', 'nobody'],
    update: ['everybody', 'nobody'],
    inserted: client,
    updated: client,
  },
  audit_log: { read: 'director', insert: ['everybody', 'nobody'], inserted: 'id user_id action table_name record_id details' },
}
