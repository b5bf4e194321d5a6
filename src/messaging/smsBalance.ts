import { queryOptions, useQuery } from '@tanstack/react-query'
import { callFunction } from '#/core/backend/callFunction'
import { readSetting } from '#/core/backend/settings'
import type { SmsProvider } from './smsText'

export type SmsBalanceAlert = {
  /** Less than this is too little, in so'm. */
  min_balance: number
  sms_price: number
}

export const DEFAULT_SMS_BALANCE_SETTINGS: SmsBalanceAlert = { min_balance: 20_000, sms_price: 50 }

type OperatorStatus = {
  configured: boolean
  email_hint?: string | null
  key_hint?: string | null
  from?: string | null
  balance?: { ok: boolean; balance?: unknown; error?: string | null } | null
  last?: { sms_status?: string | null; status?: string | null; updated_at?: string | null; last_error?: string | null } | null
}

/** What the operators say of the pharmacy's accounts. */
export type SmsProviderStatus = { [Provider in SmsProvider]?: OperatorStatus }

/** Operators answer a number, a text or a record. */
export function parseSmsBalance(answer: unknown): number | null {
  const value = answer && typeof answer === 'object' ? (answer as { balance?: unknown }).balance : answer
  if (value === null || value === undefined || value === '') return null
  const balance = Number(value)
  return Number.isFinite(balance) ? balance : null
}

type SmsBalanceLevel = 'empty' | 'low' | 'ok'

export function smsBalanceLevel(balance: number | null, { min_balance }: Pick<SmsBalanceAlert, 'min_balance'>): SmsBalanceLevel {
  if (balance === null || balance <= 0) return 'empty'
  return balance < min_balance ? 'low' : 'ok'
}

/** How many messages the balance buys. */
export function smsRemainingCount(balance: number | null, price: number): number {
  return balance !== null && balance > 0 && price > 0 ? Math.floor(balance / price) : 0
}

export async function readProviderStatus(): Promise<SmsProviderStatus> {
  const answer = await callFunction<SmsProviderStatus>('sms-provider-status')
  if (!answer.ok) throw new Error(answer.error)
  return answer.data
}

export const smsBalanceQuery = queryOptions({
  queryKey: ['notifications', 'sms-balance'],
  queryFn: async () => {
    const [{ eskiz }, stored] = await Promise.all([readProviderStatus(), readSetting<Partial<SmsBalanceAlert>>('sms_balance_alert')])
    return {
      balance: eskiz?.balance?.ok ? parseSmsBalance(eskiz.balance.balance) : null,
      alert: { ...DEFAULT_SMS_BALANCE_SETTINGS, ...stored },
      configured: eskiz?.configured === true,
    }
  },
  staleTime: 10 * 60_000,
  meta: { isKept: true },
})

export const useSmsBalance = (enabled: boolean) => useQuery({ ...smsBalanceQuery, enabled })
