import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { readSetting, saveSetting } from '#/core/backend/settings'
import { toAmount } from '#/core/money'
import { DEFAULT_SMS_BALANCE_SETTINGS, readProviderStatus, type SmsBalanceAlert } from '../smsBalance'
import { DEFAULT_SMS_PROVIDERS, type SmsProvidersSetting } from '../smsText'

export type SmsSettings = { providers: SmsProvidersSetting; alert: SmsBalanceAlert }

/** Read anew at each opening: a colleague may have saved others, and nothing is merged. */
const AT_EACH_OPENING = { staleTime: Number.POSITIVE_INFINITY, gcTime: 0 }

export const providerSettingsQuery = queryOptions({
  queryKey: ['notifications', 'sms-settings'],
  queryFn: async (): Promise<SmsSettings> => {
    const [providers, alert] = await Promise.all([
      readSetting<Partial<SmsProvidersSetting>>('sms_providers'),
      readSetting<Partial<SmsBalanceAlert>>('sms_balance_alert'),
    ])
    return { providers: { ...DEFAULT_SMS_PROVIDERS, ...providers }, alert: { ...DEFAULT_SMS_BALANCE_SETTINGS, ...alert } }
  },
  ...AT_EACH_OPENING,
})

export const providerStatusQuery = queryOptions({
  queryKey: ['notifications', 'sms-provider-status'],
  queryFn: readProviderStatus,
  ...AT_EACH_OPENING,
})

export const routedTemplatesQuery = queryOptions({
  queryKey: ['notifications', 'sms-templates'],
  queryFn: async () => {
    const templates = backendClient.from('notification_templates').select('template_key, title').eq('channel', 'sms')
    return (await templates.order('title').throwOnError()).data
  },
})

/** Other members of the stored alert stay, so it is read again before it is written. One setting is saved also when the other is not. */
export async function saveSmsSettings({ providers, alert }: SmsSettings) {
  const errors: string[] = []
  const keep = (error: unknown) => void errors.push(toFriendlyError(error))
  await saveSetting('sms_providers', providers).catch(keep)
  try {
    const stored = await readSetting<Record<string, never>>('sms_balance_alert')
    const { min_balance, sms_price } = alert
    await saveSetting('sms_balance_alert', { ...stored, min_balance: toAmount(min_balance), sms_price: toAmount(sms_price) })
  } catch (error) {
    keep(error)
  }
  const [error] = errors
  return error === undefined ? ({ ok: true } as const) : ({ ok: false, error } as const)
}
