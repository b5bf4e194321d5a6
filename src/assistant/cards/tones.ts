import type { Tone } from '#/core/ui/Badge'

export const AI_ENTITY_KIND_BADGES: Readonly<Record<'supplier' | 'client' | 'employee', { label: string; tone: Tone }>> = {
  supplier: { label: 'Distribyutor', tone: 'warning' },
  client: { label: 'Mijoz', tone: 'primary' },
  employee: { label: 'Xodim', tone: 'success' },
}

/** Border, fill and text of a tile. */
export const AI_STAT_TONES = {
  success: 'border-success/25 bg-success-soft text-success',
  warning: 'border-warning/25 bg-warning-soft text-warning',
  danger: 'border-destructive/25 bg-destructive-soft text-destructive',
  primary: 'border-primary/25 bg-primary-soft text-primary',
}
export type AiTone = keyof typeof AI_STAT_TONES

export const AI_ATTENDANCE_STATUS_STYLES = {
  ontime: { label: "O'z vaqtida", text: 'text-success', dot: 'bg-success' },
  late: { label: 'Kech qoldi', text: 'text-warning', dot: 'bg-warning' },
  absent: { label: 'Kelmadi', text: 'text-destructive', dot: 'bg-destructive' },
  info: { label: '', text: 'text-ink-3', dot: 'bg-edge' },
}

/** The server may know words that this release does not: they count as the ordinary one. */
export function ofWord<Word extends string, Value>(table: Readonly<Record<Word, Value>>, word: string | undefined, ordinary: Word): Value {
  return word !== undefined && Object.hasOwn(table, word) ? table[word as Word] : table[ordinary]
}
