import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { mergeChanges } from '#/core/backend/correctRow'
import { toFriendlyError } from '#/core/backend/errors'
import { readSetting, saveSetting } from '#/core/backend/settings'
import { DEFAULT_SMS_BALANCE_SETTINGS, readProviderStatus, type SmsBalanceAlert } from '../smsBalance'
import { DEFAULT_SMS_PROVIDERS, type SmsProvidersSetting } from '../smsText'

export type SmsSettings = { providers: SmsProvidersSetting; alert: SmsBalanceAlert }

/** Read anew at each opening: a colleague may have saved others. */
const AT_EACH_OPENING = { staleTime: Number.POSITIVE_INFINITY, gcTime: 0 }

const readProviders = async (): Promise<SmsProvidersSetting> => ({
  ...DEFAULT_SMS_PROVIDERS,
  ...(await readSetting<Partial<SmsProvidersSetting>>('sms_providers')),
})
const readAlert = async (): Promise<SmsBalanceAlert> => ({
  ...DEFAULT_SMS_BALANCE_SETTINGS,
  ...(await readSetting<Partial<SmsBalanceAlert>>('sms_balance_alert')),
})

export const providerSettingsQuery = queryOptions({
  queryKey: ['notifications', 'sms-settings'],
  queryFn: async (): Promise<SmsSettings> => {
    const [providers, alert] = await Promise.all([readProviders(), readAlert()])
    return { providers, alert }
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

/** `seen` is what the form has shown: all that was left so stays as it is stored by now. One setting is saved also when the other is not. */
export async function saveSmsSettings({ providers, alert, seen }: SmsSettings & { seen: SmsSettings }) {
  const errors: string[] = []
  const keep = (error: unknown) => void errors.push(toFriendlyError(error))
  const saveProviders = async () => saveSetting('sms_providers', mergeChanges(providers, seen.providers, await readProviders()))
  const saveAlert = async () => saveSetting('sms_balance_alert', mergeChanges(alert, seen.alert, await readAlert()))
  await saveProviders().catch(keep)
  await saveAlert().catch(keep)
  const [error] = errors
  return error === undefined ? ({ ok: true } as const) : ({ ok: false, error } as const)
}
