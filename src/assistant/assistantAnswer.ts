/* What the panel and the server function `ai-assistant` say to each other. */

/** A distributor, a client or an employee of whom an answer speaks. The panel shows the name and sends the record back as it came. */
export type AnswerEntity = { type: string; id: string; name: string }

export type AssistantRequest = {
  /** The question; for a reply the label of the pressed button. */
  text?: string
  /** The value of the pressed option, "__confirm", "__cancel", or the `undo` of what was done. */
  reply?: string
  /** What the last ask or confirm step has given, unchanged. */
  state?: unknown
  /** The last entity received. */
  context: AnswerEntity | null
  /** One of several that an answer has offered. It goes without a text. */
  select?: AnswerEntity
  /** The question of the last two minutes. */
  prev: { question: string } | null
  /** The question that led to the choice in `select`. */
  learn?: string
}

/** Of a confirm or done step. */
export type AnswerLine = { label: string; value: string }
export type AnswerLink = { to: string; label: string }

type AnswerStatus = 'ok' | 'empty' | 'error' | 'ask' | 'confirm' | 'done' | 'info' | 'help' | 'nav'

export type AssistantAnswer = {
  status?: AnswerStatus
  query_id?: string
  /** How the server has read the question. */
  question?: string
  /** What was heard in a recording. */
  heard?: string
  entity?: AnswerEntity
  understood?: string
  message?: string
  stage?: string
  /** Goes back with the next turn. */
  state?: unknown
  ask?: { text: string; options?: AskOption[] }
  confirm?: { title: string; lines?: AnswerLine[]; warnings?: string[] }
  done?: { title: string; lines?: AnswerLine[]; notes?: string[]; link?: AnswerLink; undo?: string }
  help?: { title: string; text?: string; steps?: string[]; link?: AnswerLink; example?: string }
  nav?: { to: string }
  data?: AnswerData
  did_you_mean?: { label: string; alternatives: AnswerData }
  corrected?: string
}

export type AskOption = { value: string; label: string; hint?: string }

export type AnswerData = {
  /** Which card shows it: "search", "debt_choices", "debt_detail", "attendance", "list", "debt", or a figure with shares. */
  type: string
  title: string
  total?: { label: string; value: number; currency?: string }
  items?: AnswerItem[]
  stats?: AnswerStat[]
  summary?: string
  /** What was searched. */
  term?: string
  warnings?: string[]
}

export type AnswerItem = {
  label: string
  value: number
  note?: string
  time?: string
  /** Of attendance "ontime", "late", "absent" or "info"; in the history of a debt "late" or another word. */
  status?: string
  /** The group of a search result: the label of one of the stats. */
  source?: string
  /** What somebody who owes or is owed money is: "supplier", "client" or "employee". */
  kind?: string
  entity?: AnswerEntity
}

export type AnswerStat = { label: string; value: number; tone: 'success' | 'warning' | 'danger' | 'primary' }
