import { Check, Circle, LoaderCircle } from 'lucide-react'
import { classes } from '#/core/ui/classes'

const AI_PROGRESS_STEPS = ['Savol tushunildi', "Ma'lumotlar bazasidan olinyapti...", 'Hisoblanyapti']

/** What is being done about the question. */
export function ProgressSteps({ current, topic }: { current: number; topic: string }) {
  return (
    <ol className="card grid justify-self-start gap-2 p-3.5 text-sm">
      {AI_PROGRESS_STEPS.map((step, place) => (
        <li
          key={step}
          aria-current={place === current ? 'step' : undefined}
          className={classes('flex items-center gap-2.5', place > current ? 'text-ink-3' : place === current && 'font-semibold')}
        >
          {place < current ? (
            <Check aria-hidden className="size-4.5 shrink-0 text-success" />
          ) : place === current ? (
            <LoaderCircle aria-hidden className="size-4.5 shrink-0 animate-spin text-primary" />
          ) : (
            <Circle aria-hidden className="size-4.5 shrink-0 text-line" />
          )}
          <span>
            {step}
            {place === 0 && topic && ` → ${topic}`}
          </span>
        </li>
      ))}
    </ol>
  )
}
