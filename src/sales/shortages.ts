import type { DayKey } from '#/core/days'
import { sumMoney, toAmount } from '#/core/money'

/** A day on which more was paid out of a branch's second cash than lay in it. */
export type ShortageDay = { qolgan_kamomad: number | null; kutilmoqda: number | null }

/** How a shortage is settled: somebody makes it good, or it turns out to be none. The backend takes it as it stands here. */
export type ShortageResolution = {
  _branch_id: string
  _sana: DayKey
  _action: 'fill' | 'not_shortage'
  _amount: number
  /** Who makes it good. An employee owes it from then on. */
  _source: 'direktor' | 'filial' | 'xodim_qarzi' | null
  _employee_id: string | null
  _izoh: string | null
}

/** What can still be filled: the open shortage without the actions that await approval. */
export function remainingShortage({ qolgan_kamomad, kutilmoqda }: ShortageDay): number {
  return Math.max(0, sumMoney([qolgan_kamomad, -toAmount(kutilmoqda)]))
}

/** Whether a day is short at all is another question than who fills it, so what awaits approval does not count there. */
export function resolutionLimit(action: ShortageResolution['_action'], day: ShortageDay): number {
  return action === 'fill' ? remainingShortage(day) : toAmount(day.qolgan_kamomad)
}

/** The first mistake in a resolution, if there is one. */
export function validateShortageResolution(
  { _action, _amount, _source, _employee_id, _izoh }: ShortageResolution,
  day: ShortageDay,
  activeEmployeeIds: readonly string[],
): string | null {
  if (!Number.isFinite(_amount) || _amount <= 0) return 'Summa 0 dan katta bo‘lishi kerak'
  if (_amount > resolutionLimit(_action, day)) return 'Summa qolgan kamomaddan oshmasligi kerak'
  if (_action === 'not_shortage' && !_izoh?.trim()) return 'Izoh yozish majburiy'
  if (_action === 'fill' && _source === 'xodim_qarzi' && !activeEmployeeIds.includes(_employee_id ?? '')) {
    return 'Shu filialning faol xodimini tanlang'
  }
  return null
}

/** The mistake in a decision on such an action, if there is one. */
export function validateRejectReason(approve: boolean, reason: string): string | null {
  return approve || reason.trim() ? null : 'Rad etish sababini yozing'
}
