import { useToday } from '#/core/useToday'
import { summarizeLedger } from './secondCash'
import { useCashLedger } from './useCashLedger'
import { useSmenaSanaPreview } from './useSmenaSanaPreview'

/**
 * What today's shift has moved in a branch's second cash so far; undefined once its sale is entered. Until then its takings lie in the
 * drawer, and the till knows only what was paid out of them.
 */
export function useOpenShift(branchId: string | null | undefined): number | undefined {
  const today = useToday()
  const shift = useSmenaSanaPreview(branchId, today)
  const isOpen = shift.isKnown && shift.data === today
  const { data: moved = [] } = useCashLedger({ branchId, from: today, to: today }, Boolean(branchId) && isOpen)
  return isOpen ? summarizeLedger(moved).cashRemaining : undefined
}
