import { queryOptions } from '@tanstack/react-query'
import { callFunction } from '#/core/backend/callFunction'

export type TelegramBot = {
  configured: boolean
  bot_username?: string | null
  chat_id_hint?: string | null
  /** Why no bot can get anything from this server. */
  problem?: string
}

type BotRequest = { action: 'status' } | { action: 'save'; bot_token: string; chat_id: string } | { action: 'clear' }

/** Every answer tells the bot as it is now. Its token goes into the request alone, and never comes back. */
export const callTelegramBot = (request: BotRequest) => callFunction<TelegramBot>('telegram-settings', request)

export const telegramBotQuery = queryOptions({
  queryKey: ['telegram-bot'],
  queryFn: async () => {
    const answer = await callTelegramBot({ action: 'status' })
    if (!answer.ok) throw new Error(answer.error)
    return answer.data
  },
  retry: false,
  staleTime: 0,
})
