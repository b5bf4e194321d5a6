import type { Rights } from '../rights.ts'

export const rights: Rights = {
  ai_signals: { read: 'director', insert: 'director', inserted: 'signal_type query_id meta' },
  ai_feedback: { read: 'director', insert: 'director', inserted: 'query_id question error_type comment' },
  ai_logs: { read: 'director' },
  ai_glossary: { read: 'director', update: 'director', updated: 'status intent updated_at' },
  ai_unrecognized: { read: 'director', update: 'director', updated: 'assigned_intent' },
}
