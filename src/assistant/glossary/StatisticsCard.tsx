import { Card } from '#/core/ui/Card'
import { answerStatistics, type Log, topQuestions } from './learningBoard'

export function StatisticsCard({ logs }: { logs: readonly Log[] }) {
  const { total, shareWithoutAi, shareOfAi, averageMs } = answerStatistics(logs)
  const questions = topQuestions(logs)
  const tiles = [
    ['Jami javob', total],
    ["Algoritm (AI'siz)", `${shareWithoutAi}%`],
    ['AI orqali', `${shareOfAi}%`],
    ["O'rtacha vaqt", `${(averageMs / 1000).toFixed(1)} s`],
  ] as const
  return (
    <Card className="grid gap-4">
      <h2 className="text-lg">Statistika (30 kun)</h2>
      <dl className="grid grid-cols-2 gap-2">
        {tiles.map(([label, value]) => (
          <div key={label} className="flex flex-col justify-between rounded-field bg-sunken px-3.5 py-2.5">
            <dt className="text-ink-3 text-sm">{label}</dt>
            <dd className="font-bold text-xl">{value}</dd>
          </div>
        ))}
      </dl>
      {questions.length > 0 && (
        <div>
          <h3 className="mb-1 font-semibold">Eng ko'p so'ralgan savollar</h3>
          <ul>
            {questions.map(({ text, count }) => (
              <li key={text} className="flex items-baseline justify-between gap-3 border-t py-2 first:border-t-0">
                <span className="min-w-0 wrap-anywhere">{text}</span>
                <span className="shrink-0 text-ink-3">{count}×</span>
              </li>
            ))}
          </ul>
        </div>
      )}
    </Card>
  )
}
