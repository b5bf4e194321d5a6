import { Banknote, CircleCheck, Gift, HandCoins, Hourglass, Pill } from 'lucide-react'
import { fmtSom } from '#/core/numberFormat'
import { StatCard } from '#/core/ui/StatCard'
import type { periodFigures } from './profileFigures'

/** What a doctor got in the period, and what was promised in it. */
export function PeriodFigures({ figures, period }: { figures: ReturnType<typeof periodFigures>; period: string }) {
  const { total, payments, prescription, manual, promised, commitments, paid, remaining } = figures
  return (
    <div className="tiles">
      <StatCard isMain title={`Jami bonus (${period})`} value={fmtSom(total)} trend={`${payments.length} to'lov`} icon={Banknote} />
      <StatCard title="Retsept bonus" value={fmtSom(prescription)} icon={Pill} />
      <StatCard title="Qo'shimcha bonus" value={fmtSom(manual)} icon={Gift} />
      <StatCard
        isMain
        color="warning"
        title="Tayinlangan bonus"
        value={fmtSom(promised)}
        trend={`${commitments.length} ta tayinlov`}
        icon={HandCoins}
      />
      <StatCard title="To'langan qismi" value={fmtSom(paid)} icon={CircleCheck} color="success" />
      <StatCard title="Qoldiq" value={fmtSom(remaining)} icon={Hourglass} color="warning" className="text-warning" />
    </div>
  )
}
