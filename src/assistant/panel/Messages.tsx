import { Settings } from 'lucide-react'
import { Button } from '#/core/ui/Button'
import { AiAnswerView } from '../cards/AiAnswerView'
import { followUpChips } from '../suggestions'
import { AgentBubble, AskStep, ConfirmStep, DoneStep, HelpStep } from './AgentSteps'
import type { Conversation, ConversationView } from './conversation'
import { openablePage } from './openablePage'
import type { AgentMessage, PanelMessage } from './panelMessage'
import { QuestionChip } from './QuestionChip'
import { logAiSignal } from './signals'

const AI_SETTINGS = { page: '/settings?tab=ai', name: 'Sozlamalar → AI' }

type MessagesProps = { conversation: Conversation; view: ConversationView; onOpen: (page: string) => void }

/** The conversation so far. */
export function Messages({ conversation, view: { messages, mic }, onOpen }: MessagesProps) {
  const { sendAssistantTurn } = conversation
  const reply = {
    isBusy: mic === 'processing',
    onReply: (value: string, label: string) => void sendAssistantTurn({ reply: { value, label } }),
  }
  const ask = (text: string) => void sendAssistantTurn({ text })

  function renderAssistantMessage(message: PanelMessage, index: number) {
    if (message.role === 'user') return <UserBubble text={message.text} isHeard={message.heard !== undefined} />
    if ('ask' in message) return <AskStep {...message} {...reply} />
    if ('confirm' in message) return <ConfirmStep {...message} {...reply} />
    if ('done' in message) return <DoneStep {...message} {...reply} onOpen={onOpen} />
    if ('info' in message) return <AgentBubble>{message.info}</AgentBubble>
    if ('help' in message) return <HelpStep {...message} onOpen={onOpen} onExample={mic === 'idle' ? ask : undefined} />
    const isLast = index === messages.length - 1
    return (
      <DataMessage
        message={message}
        conversation={conversation}
        isLast={isLast}
        chipsFor={isLast && mic === 'idle' && message.state.status === 'ok' ? (message.state.data?.type ?? 'list') : undefined}
        onOpen={onOpen}
      />
    )
  }

  return messages.map((message, index) => (
    <li key={message.id} data-question={message.role === 'user' || undefined} className="min-w-0 animate-arrive">
      {renderAssistantMessage(message, index)}
    </li>
  ))
}

function UserBubble({ text, isHeard }: { text: string; isHeard: boolean }) {
  return (
    <div className="wrap-anywhere ml-auto w-fit max-w-[85%] rounded-card rounded-br-[4px] bg-primary px-3.5 py-2.5 text-white">
      {isHeard && <p className="text-white/80 text-xs">Eshitdim</p>}
      <p>{text}</p>
    </div>
  )
}

type DataMessageProps = {
  message: Extract<AgentMessage, { state: unknown }>
  conversation: Conversation
  isLast: boolean
  /** The type of data whose follow-up questions are offered. */
  chipsFor?: string
  onOpen: (page: string) => void
}

function DataMessage({ message, conversation, isLast, chipsFor, onOpen }: DataMessageProps) {
  const { state, queryId, understood, text } = message
  const { sendAssistantTurn, retry } = conversation
  const isForSettings = state.status === 'error' && state.message?.includes(AI_SETTINGS.name) && openablePage(AI_SETTINGS.page)
  const chips = chipsFor ? followUpChips(chipsFor).filter((chip) => chip !== text) : []
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-2.5">
      {understood && <p className="wrap-anywhere text-ink-3 text-sm">Tushundim: «{understood}»</p>}
      <AiAnswerView
        state={state}
        queryId={queryId}
        question={text}
        onSignal={(type, meta) => logAiSignal(type, queryId, meta)}
        onSelect={(select) => void sendAssistantTurn({ select })}
        onRetry={isLast && text ? () => void retry() : undefined}
      />
      {isForSettings && (
        <Button variant="outline" size="small" onClick={() => onOpen(AI_SETTINGS.page)}>
          <Settings aria-hidden />
          {AI_SETTINGS.name} ni ochish
        </Button>
      )}
      {chips.length > 0 && (
        <div className="flex flex-wrap gap-2">
          {chips.map((chip) => (
            <QuestionChip
              key={chip}
              question={chip}
              onAsk={() => {
                logAiSignal('positive', queryId, { action: 'follow_chip', chip })
                void sendAssistantTurn({ text: chip })
              }}
            />
          ))}
        </div>
      )}
    </div>
  )
}
