import type { ShortageResolution } from '../shortages'

export const ACTION_LABELS: Record<ShortageResolution['_action'], string> = { fill: 'To‘ldirish', not_shortage: 'Kamomad emas' }

export const SOURCE_LABELS: Record<NonNullable<ShortageResolution['_source']>, string> = {
  direktor: 'Direktor',
  filial: 'Filial',
  xodim_qarzi: 'Xodim qarzi',
}
