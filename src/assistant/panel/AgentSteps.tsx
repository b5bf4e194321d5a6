import { ArrowRight, CircleCheck, CircleQuestionMark, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { hapticTap } from '#/core/haptics'
import { Button } from '#/core/ui/Button'
import type { AnswerLink, AssistantAnswer } from '../assistantAnswer'
import { AiDefinitionLines } from './AiDefinitionLines'
import { AiRobotAvatar } from './AiRobotAvatar'
import { openablePage } from './openablePage'

/** What the agent says itself, beside its face. */
export function AgentBubble({ children }: { children: ReactNode }) {
  return (
    <div className="flex items-start gap-2">
      <AiRobotAvatar className="mt-1 size-8" />
      <div className="wrap-anywhere grid min-w-0 max-w-[85%] grid-cols-[minmax(0,1fr)] gap-2.5 rounded-card rounded-tl-[4px] border bg-surface px-3.5 py-2.5">
        {children}
      </div>
    </div>
  )
}

type ReplyProps = { isBusy: boolean; onReply: (value: string, label: string) => void }
type Ask = NonNullable<AssistantAnswer['ask']>
type Confirm = NonNullable<AssistantAnswer['confirm']>
type Done = NonNullable<AssistantAnswer['done']>
type Help = NonNullable<AssistantAnswer['help']>

const Chosen = ({ answered }: { answered: string }) => <p className="text-ink-3 text-sm">Tanlandi: {answered}</p>

export function AskStep({ ask, answered, isBusy, onReply }: ReplyProps & { ask: Ask; answered?: string }) {
  return (
    <AgentBubble>
      <p>{ask.text}</p>
      {answered !== undefined ? (
        <Chosen answered={answered} />
      ) : (
        ask.options?.map(({ value, label, hint }) => (
          <button
            key={value}
            type="button"
            disabled={isBusy}
            onClick={() => {
              hapticTap()
              onReply(value, label)
            }}
            className="min-h-11 rounded-field border border-primary/25 bg-primary-soft px-3.5 py-2 text-left font-semibold text-primary disabled:opacity-50"
          >
            {label}
            {hint && <span className="block font-normal text-ink-2 text-sm">{hint}</span>}
          </button>
        ))
      )}
    </AgentBubble>
  )
}

export function ConfirmStep({ confirm, answered, isBusy, onReply }: ReplyProps & { confirm: Confirm; answered?: string }) {
  return (
    <AgentBubble>
      <div>
        <p className="font-medium text-ink-3 text-sm">Tasdiqlang</p>
        <p className="font-semibold">{confirm.title}</p>
      </div>
      <AiDefinitionLines lines={confirm.lines} />
      {confirm.warnings?.map((warning) => (
        <p key={warning} className="flex gap-2 rounded-field bg-warning-soft px-3 py-2 text-sm text-warning">
          <TriangleAlert aria-hidden className="size-4.5 shrink-0" />
          <span className="min-w-0">{warning}</span>
        </p>
      ))}
      {answered !== undefined ? (
        <Chosen answered={answered} />
      ) : (
        <div className="flex flex-wrap gap-2">
          <Button
            disabled={isBusy}
            onClick={() => {
              hapticTap()
              onReply('__confirm', 'Tasdiqlayman')
            }}
            className="flex-auto whitespace-nowrap"
          >
            Tasdiqlayman
          </Button>
          <Button
            variant="quiet"
            disabled={isBusy}
            onClick={() => onReply('__cancel', 'Bekor qilish')}
            className="flex-auto whitespace-nowrap"
          >
            Bekor qilish
          </Button>
        </div>
      )}
    </AgentBubble>
  )
}

type LinkProps = { onOpen: (page: string) => void }

export function DoneStep({ done, isBusy, onReply, onOpen }: ReplyProps & LinkProps & { done: Done }) {
  const { title, lines, notes = [], link, undo } = done
  return (
    <AgentBubble>
      <p className="flex gap-2 font-semibold text-success">
        <CircleCheck aria-hidden className="size-5.5 shrink-0" />
        <span className="min-w-0">{title}</span>
      </p>
      <AiDefinitionLines lines={lines} />
      {notes.length > 0 && (
        <ul className="list-disc pl-5 text-ink-2 text-sm">
          {notes.map((note) => (
            <li key={note}>{note}</li>
          ))}
        </ul>
      )}
      <div className="flex flex-wrap gap-2 empty:hidden">
        <LinkButton link={link} onOpen={onOpen} />
        {undo && (
          <Button variant="quiet" size="small" disabled={isBusy} onClick={() => onReply(undo, 'Bekor qilish')}>
            Bekor qilish
          </Button>
        )}
      </div>
    </AgentBubble>
  )
}

export function HelpStep({ help, onOpen, onExample }: LinkProps & { help: Help; onExample?: (question: string) => void }) {
  const { title, text, steps = [], link, example } = help
  return (
    <AgentBubble>
      <p className="flex gap-2 font-semibold">
        <CircleQuestionMark aria-hidden className="size-5.5 shrink-0 text-primary" />
        <span className="min-w-0">{title}</span>
      </p>
      {text && <p>{text}</p>}
      {steps.length > 0 && (
        <ol className="grid list-decimal gap-1 pl-5 marker:text-ink-3">
          {steps.map((step) => (
            <li key={step}>{step}</li>
          ))}
        </ol>
      )}
      <div className="flex flex-wrap gap-2 empty:hidden">
        <LinkButton link={link} onOpen={onOpen} />
        {example && onExample && (
          <Button variant="quiet" size="small" onClick={() => onExample(example)} className="max-w-full">
            Agentga: «{example}»
          </Button>
        )}
      </div>
    </AgentBubble>
  )
}

/** Leads to a page of the application, or is not there. */
function LinkButton({ link, onOpen }: LinkProps & { link?: AnswerLink }) {
  const page = openablePage(link?.to)
  if (!link || !page) return null
  return (
    <Button variant="outline" size="small" onClick={() => onOpen(page)} className="max-w-full">
      {link.label}
      <ArrowRight aria-hidden />
    </Button>
  )
}
