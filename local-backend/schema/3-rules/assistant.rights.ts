import type { Rights } from '../rights.ts'

export const rights: Rights = {
  ai_signals: { read: 'director' },
  ai_feedback: { read: 'director' },
  ai_logs: { read: 'director' },
  ai_glossary: { read: 'director' },
  ai_unrecognized: { read: 'director' },
}
