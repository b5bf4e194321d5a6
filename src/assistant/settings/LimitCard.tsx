/*
 * Shows what the assistant has spent this month against its limit, and lets the user change the
 * limit and the model. Displayed values come from the server's record unless the user has edited
 * them, in which case `entry` lies on top. Each edit remembers the record it was made against, so
 * a new record discards it without an effect to reset the state. Saving sends both values
 * together, changed or not.
 */
import { useState } from 'react'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { RadioGroup } from '#/core/ui/form/RadioGroup'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { notify } from '#/core/ui/toast'
import { AI_MODEL_OPTIONS, type AiStatus, parseLimit } from './aiSettings'
import type { AiSettings } from './useAiSettings'

/**
 * Widened to string because the saved model comes from the server as any string, not only as one
 * of these options.
 */
const MODELS = AI_MODEL_OPTIONS.map(({ value, title, hint }) => ({ value: value as string, label: title, detail: hint }))
/** Until the server has told its own. */
const USUAL = { monthly_usd: 8, model: 'gpt-4o-mini' }
/** From here on the bar warns. */
const NEARLY_SPENT = 90

/** What was typed or chosen, for as long as the answer it was typed against is the latest. */
type Entry = { against?: AiStatus; limit?: string; model?: string }

export function LimitCard({ status, running, run }: AiSettings) {
  const [entry, setEntry] = useState<Entry>({})
  const { monthly_usd, model: savedModel } = status?.budget ?? USUAL
  const spent = status?.spent_usd ?? 0
  // Compared by identity: any successful action puts a new record into `status`, so even a key
  // test drops unsaved edits. A failed save leaves the record alone, and the edits stay.
  const current = entry.against === status ? entry : {}
  // The raw text is kept, not the number, so that an empty or half-typed field can stay as it is
  // while `limit` is undefined.
  const text = current.limit ?? String(monthly_usd)
  const model = current.model ?? savedModel
  const limit = parseLimit(text)
  // The divisor is at least 1, so a limit of 0 cannot divide by zero. With a limit of 8, 6 spent
  // gives 75, and 10 spent gives 125, cut to 100.
  const percent = Math.min(100, (spent / Math.max(1, monthly_usd)) * 100)
  // Compares numbers, so "8.0" against 8 is no change. An invalid text does count as one, which is
  // why the button also checks `limit`.
  const isChanged = limit !== monthly_usd || model !== savedModel
  // Builds on `current`, not on `entry`: otherwise edits made against an older record would come
  // back with the next one.
  const change = (changes: Omit<Entry, 'against'>) => setEntry({ ...current, ...changes, against: status })

  async function save() {
    if (limit !== undefined && (await run({ action: 'set_budget', monthly_usd: limit, model }))) notify.success('Saqlandi')
  }

  return (
    <Card className="grid content-start gap-4">
      <h2 className="text-lg">Oylik xarajat chegarasi</h2>
      <div className="grid gap-2">
        <p className="flex flex-wrap items-baseline justify-between gap-x-3">
          <span>Shu oy sarflandi</span>
          <span className="amount font-semibold">
            {spent.toFixed(2)} $ / {monthly_usd} $
          </span>
        </p>
        <ProgressBar percent={percent} color={percent >= NEARLY_SPENT ? 'destructive' : 'primary'} />
        <p className="text-ink-3 text-sm">
          Chegaraga yetganda AI o'chadi, lekin oddiy savollar (savdo, xarajat, davomat, qarz) ishlayveradi.
        </p>
      </div>
      <Field label="Oylik chegara ($)">
        <Input
          type="number"
          inputMode="decimal"
          min={1}
          max={100}
          step={1}
          value={text}
          onChange={(event) => change({ limit: event.target.value })}
        />
      </Field>
      <RadioGroup label="Rejim" value={model} onChange={(chosen) => change({ model: chosen })} options={MODELS} />
      <Button
        busy={running === 'set_budget'}
        disabled={!status || !isChanged || limit === undefined || Boolean(running)}
        onClick={save}
        className="justify-self-start"
      >
        Saqlash
      </Button>
    </Card>
  )
}
