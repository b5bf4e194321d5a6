/**
 * The platform's own field for days and hours lies unseen over what an `Input` shows at its start: it writes both as in America and knows
 * no Uzbek. A press anywhere opens it.
 */
export const UNSEEN_FIELD =
  'relative [&_input]:absolute [&_input]:inset-0 [&_input]:opacity-0 [&_input::-webkit-calendar-picker-indicator]:absolute [&_input::-webkit-calendar-picker-indicator]:inset-0 [&_input::-webkit-calendar-picker-indicator]:size-full'
