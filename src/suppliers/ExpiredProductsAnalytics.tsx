import { useQuery } from '@tanstack/react-query'
import { TriangleAlert } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { sumMoney } from '#/core/money'
import { fmtSom, formatShortAmount } from '#/core/numberFormat'
import { type BranchLite, branchChoices, useBranches, useBranchNames } from '#/core/query/referenceData'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { Badge } from '#/core/ui/Badge'
import { BarChart } from '#/core/ui/BarChart'
import { Card } from '#/core/ui/Card'
import { Figure } from '#/core/ui/Figure'
import { Select } from '#/core/ui/form/Select'
import { Loaded } from '#/core/ui/Loaded'
import { MoneyText } from '#/core/ui/MoneyText'
import { Notice } from '#/core/ui/Notice'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { useToday } from '#/core/useToday'
import {
  ALL,
  EXPIRED_MONTH_SHORT_NAMES,
  type ExpiredMonth,
  expiredProductsQuery,
  lossByBranch,
  lossByMonth,
  missingExpiredMonths,
} from './expiredProducts/expiredProducts'

/** What the business lost through goods whose shelf life ran out, as the branches have entered it month by month. */
export function ExpiredProductsAnalytics() {
  const today = useToday()
  const currentYear = today.slice(0, 4)
  const [year, setYear] = useState(currentYear)
  const [branchId, setBranchId] = useState(ALL)
  useRealtimeTable('expired_products', [['expired-products']])
  const months = useQuery(expiredProductsQuery(year))
  const branches = useBranches()
  const years = [...new Set([currentYear, year, ...(months.data ?? []).map((row) => String(row.year))])].filter((one) => one !== ALL)

  return (
    <Card className="grid gap-4 p-4">
      <h2>
        <TriangleAlert aria-hidden className="mr-2 inline size-5 -translate-y-0.5 text-warning" />
        Muddati o'tgan tovar — yo'qotishlar tahlili
      </h2>
      <div className="grid grid-cols-[repeat(auto-fit,minmax(8.5rem,1fr))] gap-2">
        <Select
          aria-label="Yil"
          value={year}
          onChange={setYear}
          options={[
            { value: ALL, label: 'Barcha yillar' },
            ...years.sort((one, other) => Number(other) - Number(one)).map((one) => ({ value: one, label: `${one}-yil` })),
          ]}
        />
        <Select aria-label="Filial" value={branchId} onChange={setBranchId} options={branchChoices(branches.data ?? [], ALL)} />
      </div>
      <Loaded query={branches}>
        {(active) => (
          <Loaded query={months}>
            {(rows) => (
              <Losses
                rows={branchId === ALL ? rows : rows.filter((row) => row.branch_id === branchId)}
                year={year}
                today={today}
                checked={branchId === ALL ? active : active.filter(({ id }) => id === branchId)}
              />
            )}
          </Loaded>
        )}
      </Loaded>
    </Card>
  )
}

type LossesProps = {
  rows: readonly ExpiredMonth[]
  year: string
  today: string
  /** Those whose missing months count. */
  checked: readonly BranchLite[]
}

function Losses({ rows, year, today, checked }: LossesProps) {
  const branchNames = useBranchNames()
  const byBranch = lossByBranch(rows)
  const byMonth = year === ALL ? [] : lossByMonth(rows)
  return (
    <>
      <div className="grid grid-cols-2 gap-2">
        <Tile label="Jami yo'qotish" detail={`${rows.length} ta yozuv`}>
          <Figure value={Math.round(sumMoney(rows.map(({ amount }) => amount)))} />
        </Tile>
        <Tile label="Filiallar" detail="yo'qotish kiritgan">
          <Figure value={String(byBranch.length)} />
        </Tile>
      </div>
      {year !== ALL && <MissingMonths missing={missingExpiredMonths(rows, checked, Number(year), today)} />}
      {byMonth.some((amount) => amount > 0) && (
        <section className="grid gap-2">
          <h3 className="font-semibold">Oylik dinamika ({year})</h3>
          <BarChart
            labels={EXPIRED_MONTH_SHORT_NAMES}
            series={[{ name: "Yo'qotish", values: byMonth }]}
            formatAxis={(value) => formatShortAmount(value, { wholeThousands: true, withoutBillions: true })}
            formatValue={fmtSom}
            height={200}
          />
        </section>
      )}
      {byBranch.length > 0 && (
        <section className="grid gap-3">
          <h3 className="font-semibold">Filiallar bo'yicha</h3>
          {byBranch.map(({ branchId, amount, share }) => {
            const name = branchNames.get(branchId) ?? '—'
            return (
              <div key={branchId} className="flex items-center gap-3">
                <div className="grid min-w-0 flex-1 gap-1.5">
                  <span className="wrap-anywhere">{name}</span>
                  <ProgressBar percent={share} color="destructive" />
                </div>
                <div className="text-right">
                  <p className="font-semibold">
                    <MoneyText text={fmtSom(amount)} />
                  </p>
                  <p className="text-ink-3 text-sm">{share.toFixed(1)}%</p>
                </div>
              </div>
            )
          })}
        </section>
      )}
      {rows.length === 0 && <p className="py-4 text-center text-ink-3">Tanlangan davr uchun yozuv yo'q</p>}
    </>
  )
}

function Tile({ label, detail, children }: { label: string; detail: string; children: ReactNode }) {
  return (
    <div className="min-w-0 rounded-field bg-sunken p-3">
      <p className="text-ink-2 text-sm">{label}</p>
      {children}
      <p className="text-ink-3 text-sm">{detail}</p>
    </div>
  )
}

const MOST_BRANCHES = 5

function MissingMonths({ missing }: { missing: ReturnType<typeof missingExpiredMonths<BranchLite>> }) {
  if (missing.length === 0) return null
  return (
    <Notice title="To'ldirilmagan oylar bor" tone="warning" icon={TriangleAlert}>
      {missing.slice(0, MOST_BRANCHES).map(({ branch, months }) => (
        <p key={branch.id} className="mt-1.5 flex flex-wrap items-center gap-1">
          {branch.nom}:
          {months.map((month) => (
            <Badge key={month} className="bg-surface">
              {EXPIRED_MONTH_SHORT_NAMES[month - 1]}
            </Badge>
          ))}
        </p>
      ))}
      {missing.length > MOST_BRANCHES && <p className="mt-1.5">+{missing.length - MOST_BRANCHES} ta filial...</p>}
    </Notice>
  )
}
