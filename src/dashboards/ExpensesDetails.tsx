import type { Database } from '#/core/backend/database'
import { AmountRow } from '#/core/ui/Amount'
import { DetailSection } from './details/DetailTiles'
import { latestRows, sumByCategory } from './details/detailRules'

type Expense = Pick<Database['public']['Tables']['expenses']['Row'], 'miqdor' | 'turi' | 'sana'> & { sabab?: string | null }

export function ExpensesDetails({ expenses }: { expenses: readonly Expense[] }) {
  return (
    <div className="grid gap-4">
      <DetailSection title="Toifa bo'yicha">
        {expenses.length === 0 && <p className="text-ink-3">Xarajat topilmadi</p>}
        <dl>
          {sumByCategory(expenses).map(({ category, count, total }) => (
            <AmountRow key={category} label={`${category} (${count})`} value={total} unit="so'm" />
          ))}
        </dl>
      </DetailSection>
      {expenses.length > 0 && (
        <DetailSection title="So'nggi xarajatlar">
          <dl>
            {latestRows(expenses).map(({ turi, sabab, miqdor }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the rows may be alike, and none keeps a state
              <AmountRow key={index} label={[turi || 'Boshqa', sabab].filter(Boolean).join(' · ')} value={miqdor} unit="so'm" />
            ))}
          </dl>
        </DetailSection>
      )}
    </div>
  )
}
