import { toAmount } from '#/core/money'

/** A day on which more left a branch's second cash than came in. */
export type ShortageDay = { qolgan_kamomad: number | null; kutilmoqda: number | null }

/** What can still be filled: the open shortage without the actions that await approval. */
export function remainingShortage({ qolgan_kamomad, kutilmoqda }: ShortageDay): number {
  return Math.max(0, toAmount(qolgan_kamomad) - toAmount(kutilmoqda))
}

/** The mistake in a decision on such an action, if there is one. */
export function validateRejectReason(approve: boolean, reason: string): string | null {
  return approve || reason.trim() ? null : 'Rad etish sababini yozing'
}
