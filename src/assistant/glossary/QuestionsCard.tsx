import { useState } from 'react'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { Select } from '#/core/ui/form/Select'
import { ShowMoreButton } from '#/core/ui/ShowMoreButton'
import { useRenderLimit } from '#/core/ui/useRenderLimit'
import { assignIntent, type BoardResult } from './boardBackend'
import { AI_INTENT_LABELS, type Intent, intentLabel, type Question } from './learningBoard'

const INTENTS = Object.entries(AI_INTENT_LABELS).map(([value, label]) => ({ value: value as Intent, label }))

const ROWS_AT_FIRST = 10

type Save = (change: Promise<BoardResult>, done?: string) => Promise<void>

export function QuestionsCard({ questions, save }: { questions: readonly Question[]; save: Save }) {
  // What is assigned already needs nobody.
  const open = questions.filter(({ assigned_intent }) => !assigned_intent)
  const ordered = [...open, ...questions.filter(({ assigned_intent }) => assigned_intent)]
  const { visible, remaining, showMore } = useRenderLimit(ordered, ROWS_AT_FIRST)
  return (
    <Card>
      <h2 className="text-lg">Tushunilmagan va tuzatilgan savollar</h2>
      {questions.length === 0 && <EmptyState title="Hozircha yo'q." />}
      <ul>
        {visible.map((question) => (
          <QuestionEntry key={question.id} question={question} save={save} />
        ))}
      </ul>
      <ShowMoreButton remaining={remaining} onClick={showMore} step={ROWS_AT_FIRST} />
    </Card>
  )
}

function QuestionEntry({ question, save }: { question: Question; save: Save }) {
  const [intent, setIntent] = useState<Intent>()
  const [isSaving, setIsSaving] = useState(false)
  const { sample, question_norm, count, reason, assigned_intent } = question

  async function assign() {
    if (!intent) return
    setIsSaving(true)
    await save(assignIntent(question, intent), 'Biriktirildi')
    setIsSaving(false)
  }

  return (
    <li className="grid gap-2 border-t py-3 first:border-t-0 last:pb-0">
      <div className="min-w-0 wrap-anywhere">
        <p className="font-semibold">{sample || question_norm}</p>
        <p className="text-ink-3 text-sm">
          {count}× · {reason === 'correction' ? 'tuzatilgan' : "qayta so'ralgan"}
          {assigned_intent && ` · biriktirilgan: ${intentLabel(assigned_intent)}`}
        </p>
      </div>
      <div className="flex flex-wrap gap-2">
        <Select
          aria-label={`«${sample || question_norm}» uchun bo'lim`}
          value={intent}
          onChange={setIntent}
          options={INTENTS}
          placeholder="Bo'lim tanlang"
          className="min-w-0 flex-1 basis-40"
        />
        <Button variant="quiet" busy={isSaving} disabled={!intent} onClick={assign}>
          Biriktirish
        </Button>
      </div>
    </li>
  )
}
