import { CircleAlert, Inbox, RotateCw, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { Button } from '#/core/ui/Button'
import { Notice } from '#/core/ui/Notice'
import type { AnswerData, AnswerEntity, AssistantAnswer } from '../assistantAnswer'
import { AiAnswerActions } from './AiAnswerActions'
import { AiAttendanceCard } from './AiAttendanceCard'
import { AiDebtChoicesCard } from './AiDebtChoicesCard'
import { AiDebtDetailCard } from './AiDebtDetailCard'
import { AiFeedbackButton } from './AiFeedbackButton'
import { AiListCard } from './AiListCard'
import { AiMetricCard } from './AiMetricCard'
import { AiSearchResultsCard } from './AiSearchResultsCard'
import { isDebtLike } from './answerRules'
import { AiSignalContext, type OnSignal } from './signalContext'

type AiAnswerViewProps = {
  state: AssistantAnswer
  queryId: string
  question: string
  onSignal?: OnSignal
  onSelect: (entity: AnswerEntity) => void
  onRetry?: () => void
}

const ignoreSignal: OnSignal = () => {}

/** An answer with data, or the notice that there are none. */
export function AiAnswerView({ state, queryId, question, onSignal = ignoreSignal, onSelect, onRetry }: AiAnswerViewProps) {
  const [showsAlternatives, setShowsAlternatives] = useState(false)
  const { status, message, data, did_you_mean: guess, corrected } = state

  if (status === 'error') {
    const retry = onRetry && (
      <Button variant="outline" size="small" onClick={onRetry}>
        <RotateCw aria-hidden />
        Qayta urinish
      </Button>
    )
    return (
      <Notice title="Tushunmadim" tone="destructive" icon={CircleAlert} action={retry}>
        {message || "Qayta urinib ko'ring"}
      </Notice>
    )
  }
  if (status === 'empty' || !data) {
    return (
      <Notice title="Ma'lumot topilmadi" tone="neutral" icon={Inbox}>
        {message || "Bu so'rov bo'yicha natija yo'q"}
      </Notice>
    )
  }
  if (guess && showsAlternatives) return <AiDebtChoicesCard data={guess.alternatives} onSelect={onSelect} />
  return (
    <AiSignalContext value={onSignal}>
      <div className="grid grid-cols-[minmax(0,1fr)] gap-2.5">
        <div className="flex flex-wrap items-start gap-2">
          <div className="grid min-w-0 flex-1 gap-2">
            {corrected && <p className="wrap-anywhere text-ink-2 text-sm">{corrected}</p>}
            {guess && <GuessedName label={guess.label} onSignal={onSignal} onOther={() => setShowsAlternatives(true)} />}
            {data.warnings && data.warnings.length > 0 && (
              <p className="wrap-anywhere flex gap-2 text-sm text-warning">
                <TriangleAlert aria-hidden className="size-4.5 shrink-0" />
                <span>Tekshiruv: {data.warnings.join('; ')}. Raqamlarni bo'limning o'zida solishtirib ko'ring.</span>
              </p>
            )}
          </div>
          <AiFeedbackButton queryId={queryId || state.query_id} question={question} />
        </div>
        <DataCard data={data} onSelect={onSelect} />
        <AiAnswerActions data={data} />
      </div>
    </AiSignalContext>
  )
}

function DataCard({ data, onSelect }: { data: AnswerData; onSelect: (entity: AnswerEntity) => void }) {
  if (data.type === 'search') return <AiSearchResultsCard data={data} />
  if (data.type === 'debt_choices') return <AiDebtChoicesCard data={data} onSelect={onSelect} />
  if (data.type === 'debt_detail') return <AiDebtDetailCard data={data} />
  if (data.type === 'attendance') return <AiAttendanceCard data={data} />
  const isDebt = isDebtLike(data)
  return data.type === 'list' || isDebt ? <AiListCard data={data} debt={isDebt} /> : <AiMetricCard data={data} />
}

type GuessedNameProps = { label: string; onSignal: OnSignal; onOther: () => void }

/** The server has taken a name for a similar one. */
function GuessedName({ label, onSignal, onOther }: GuessedNameProps) {
  const [isAccepted, setIsAccepted] = useState(false)
  if (isAccepted) return null
  function accept() {
    setIsAccepted(true)
    onSignal('choice_selected', { confirm: true, name: label })
  }
  return (
    <div className="flex flex-wrap items-center gap-2">
      <p className="wrap-anywhere basis-full">Shuni nazarda tutdingizmi: {label}?</p>
      <Button size="small" onClick={accept}>
        Ha
      </Button>
      <Button variant="outline" size="small" onClick={onOther}>
        Boshqasi
      </Button>
    </div>
  )
}
