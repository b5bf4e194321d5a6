import type { BranchAnalytics } from './branchAnalytics'
import { compactSum } from './branchAnalytics'
import { shortDate } from './shortDate'

export type Insight = { sign: string; text: string; tone: 'good' | 'warn' | 'info' }

type Metrics = Pick<BranchAnalytics, 'isRunning' | 'delta' | 'expDelta' | 'peakHour' | 'bestDay' | 'worstDay' | 'profitA' | 'turnoverA'>

const GOOD_MARGIN = 20

/** What a colleague would remark on period A, seen beside period B. */
export function findInsights(metrics: Metrics, a: string, b: string): Insight[] {
  const { isRunning, delta, expDelta, peakHour, bestDay, worstDay } = metrics
  const insights: Insight[] = []
  // Whatever has not ended yet has less of everything: that is neither a fall nor thrift.
  if (!isRunning || delta > 0) insights.push(trend(delta, a, b))
  if (!isRunning && expDelta < 0)
    insights.push({ sign: '💰', text: `Xarajat kamaygan (${compactSum(-expDelta)} so'm tejaldi).`, tone: 'good' })
  if (expDelta > 0) insights.push({ sign: '📊', text: `Xarajat ${compactSum(expDelta)} so'mga oshgan.`, tone: 'info' })
  insights.push({ sign: '⚡', text: `${a} eng aktiv soat: ${peakHour}. Xodimlarni shu vaqtga jamlash tavsiya etiladi.`, tone: 'info' })
  if (bestDay) {
    insights.push({ sign: '🏆', text: `Eng kuchli kun: ${shortDate(bestDay.sana)} (${compactSum(bestDay.value)} so'm).`, tone: 'good' })
  }
  if (worstDay && worstDay.value > 0 && worstDay.sana !== bestDay?.sana) {
    insights.push({ sign: '📉', text: `Eng sust kun: ${shortDate(worstDay.sana)} (${compactSum(worstDay.value)} so'm).`, tone: 'info' })
  }
  return [...insights, ...profit(metrics, a)]
}

function trend(delta: number, a: string, b: string): Insight {
  const percent = Math.abs(delta).toFixed(1)
  if (delta > 5) return { sign: '🚀', text: `${a} savdosi ${b}ga nisbatan ${percent}% oshgan — yaxshi trend.`, tone: 'good' }
  if (delta < -5) return { sign: '⚠️', text: `${a} savdosi ${b}ga nisbatan ${percent}% kamaygan — diqqat talab qiladi.`, tone: 'warn' }
  return { sign: '🔄', text: `Savdo barqaror (${signed(delta)}%).`, tone: 'info' }
}

function profit({ profitA, turnoverA }: Metrics, a: string): Insight[] {
  if (profitA < 0) {
    return [{ sign: '🛑', text: `${a} zarar: ${compactSum(-profitA)} so'm. Xarajatlarni qayta ko'rib chiqing.`, tone: 'warn' }]
  }
  if (turnoverA <= 0) return []
  const margin = (profitA / turnoverA) * 100
  return [{ sign: '💎', text: `Foyda marjasi: ${margin.toFixed(1)}%.`, tone: margin > GOOD_MARGIN ? 'good' : 'info' }]
}

/** With one decimal, and "+" from 0 on. */
export const signed = (percent: number): string => `${percent >= 0 ? '+' : ''}${percent.toFixed(1)}`
