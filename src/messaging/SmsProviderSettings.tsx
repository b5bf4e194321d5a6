import { useQuery, useQueryClient } from '@tanstack/react-query'
import { RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { formatDateTime } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { FailedState } from '#/core/ui/FailedState'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { Select } from '#/core/ui/form/Select'
import { Switch } from '#/core/ui/form/Switch'
import { Loaded } from '#/core/ui/Loaded'
import { notify } from '#/core/ui/toast'
import {
  parseSmsBalance,
  type SmsBalanceAlert,
  type SmsProviderStatus,
  smsBalanceLevel,
  smsBalanceQuery,
  smsRemainingCount,
} from './smsBalance'
import {
  providerSettingsQuery,
  providerStatusQuery,
  routedTemplatesQuery,
  type SmsSettings,
  saveSmsSettings,
} from './smsProviderSettings/providerSettings'
import { SmsProviderKeys } from './smsProviderSettings/SmsProviderKeys'
import { SMS_PROVIDER_LABELS, type SmsProvider, type SmsProvidersSetting } from './smsText'

const PROVIDERS = Object.keys(SMS_PROVIDER_LABELS) as SmsProvider[]

/** The pharmacy's accounts at the SMS operators, which of them sends what, and when the director is warned. */
export function SmsProviderSettings() {
  const client = useQueryClient()
  const stored = useQuery(providerSettingsQuery)
  const status = useQuery(providerStatusQuery)

  function showStatus(next: SmsProviderStatus) {
    client.setQueryData(providerStatusQuery.queryKey, next)
    void client.invalidateQueries(smsBalanceQuery)
  }

  return (
    <Card className="grid gap-4">
      <div className="flex items-center justify-between gap-3">
        <h2>SMS operatorlari</h2>
        <Button variant="outline" size="icon" aria-label="Yangilash" disabled={status.isFetching} onClick={() => void status.refetch()}>
          <RefreshCw aria-hidden className={status.isFetching ? 'animate-spin' : undefined} />
        </Button>
      </div>
      {status.data ? (
        <SmsProviderKeys status={status.data} onStatusChange={showStatus} />
      ) : (
        status.isError && (
          <FailedState
            text={toFriendlyError(status.error)}
            onRetry={() => void status.refetch()}
            busy={status.isFetching}
            className="py-2"
          />
        )
      )}
      {/* What could not be read must not be written: the defaults would take its place. */}
      <Loaded query={stored} failedTitle={toFriendlyError(stored.error)}>
        {(settings) => <SettingsForm stored={settings} status={status.data} hasFailed={status.isError} />}
      </Loaded>
    </Card>
  )
}

type SettingsFormProps = { stored: SmsSettings; status: SmsProviderStatus | undefined; hasFailed: boolean }

function SettingsForm({ stored, status, hasFailed }: SettingsFormProps) {
  const client = useQueryClient()
  const [seen, setSeen] = useState(stored)
  const [providers, setProviders] = useState(stored.providers)
  const [alert, setAlert] = useState(stored.alert)
  const { save, isSaving } = useSaveOnce(saveSmsSettings)
  const change = (changed: Partial<SmsProvidersSetting>) => setProviders((before) => ({ ...before, ...changed }))

  async function submit() {
    const result = await save({ providers, alert, seen })
    if (!result) return
    void client.invalidateQueries(smsBalanceQuery)
    if (!result.ok) return notify.error(`Saqlab bo'lmadi: ${result.error}`)
    setSeen({ providers, alert })
    notify.success('SMS sozlamalari saqlandi')
  }

  return (
    <>
      <fieldset disabled={isSaving} className="grid min-w-0 gap-4">
        {PROVIDERS.map((provider) => (
          <div key={provider} className="rounded-field border px-3.5 py-2">
            <Switch
              label={<span className="font-semibold">{SMS_PROVIDER_LABELS[provider]}</span>}
              checked={providers[provider].enabled}
              onChange={(enabled) => change({ [provider]: { enabled } })}
            />
            <OperatorStatus provider={provider} status={status} hasFailed={hasFailed} alert={alert} />
          </div>
        ))}
        <div className="grid grid-cols-2 items-end gap-3">
          <DigitsField
            label="Ogohlantirish chegarasi (so'm)"
            value={alert.min_balance}
            onChange={(min_balance) => setAlert({ ...alert, min_balance })}
          />
          <DigitsField label="1 SMS narxi (so'm)" value={alert.sms_price} onChange={(sms_price) => setAlert({ ...alert, sms_price })} />
        </div>
        <Switch label="Xato bo'lsa ikkinchi operatorga o'tish" checked={providers.fallback} onChange={(fallback) => change({ fallback })} />
        <Routes providers={providers} onChange={(routes) => change({ routes })} />
      </fieldset>
      <Button busy={isSaving} onClick={submit}>
        Saqlash
      </Button>
    </>
  )
}

const BALANCE_INKS = { ok: 'text-success', low: 'text-warning', empty: 'text-destructive' }

type OperatorStatusProps = { provider: SmsProvider; status: SmsProviderStatus | undefined; hasFailed: boolean; alert: SmsBalanceAlert }

function OperatorStatus({ provider, status, hasFailed, alert }: OperatorStatusProps) {
  const operator = status?.[provider]
  if (!operator) return <p className="pb-1 text-ink-3 text-sm">{hasFailed ? '—' : 'Tekshirilmoqda…'}</p>
  const { configured, balance, last } = operator
  const hasAmount = provider === 'eskiz' && balance?.ok
  const amount = parseSmsBalance(balance?.balance)
  const plain = balance?.ok && typeof balance.balance === 'object' ? JSON.stringify(balance.balance) : String(balance?.balance ?? '—')
  return (
    <div className="grid gap-0.5 pb-1 text-ink-3 text-sm wrap-anywhere">
      <p>
        {configured ? 'Kalit sozlangan' : 'Kalit sozlanmagan'}
        {balance && !hasAmount && ` · Balans: ${balance.ok ? plain : (balance.error ?? '—')}`}
      </p>
      {hasAmount && (
        <div>
          <p className={classes('amount font-bold text-xl', BALANCE_INKS[smsBalanceLevel(amount, alert)])}>
            {amount === null ? '—' : `${formatUz(amount)} so'm`}
          </p>
          <p>≈ {formatUz(smsRemainingCount(amount, alert.sms_price))} ta SMS ga yetadi</p>
        </div>
      )}
      <p>
        Oxirgi:{' '}
        {last ? [last.sms_status || last.status, formatDateTime(last.updated_at), last.last_error].filter(Boolean).join(' · ') : "yo'q"}
      </p>
    </div>
  )
}

function DigitsField({ label, value, onChange }: { label: string; value: number; onChange: (value: number) => void }) {
  return (
    <Field label={label}>
      <Input inputMode="numeric" value={String(value)} onChange={(event) => onChange(Number(event.target.value.replace(/\D/g, '')))} />
    </Field>
  )
}

type RoutesProps = { providers: SmsProvidersSetting; onChange: (routes: SmsProvidersSetting['routes']) => void }

/** A template without an operator of its own goes through the usual one. */
function Routes({ providers, onChange }: RoutesProps) {
  const templates = useQuery(routedTemplatesQuery)
  return (
    <div className="grid gap-2">
      <h3 className="text-base">SMS turi bo'yicha operator</h3>
      <Loaded query={templates} failedTitle={toFriendlyError(templates.error)}>
        {(rows) =>
          rows.map(({ template_key, title }) => (
            <div key={template_key} className="flex flex-wrap items-center justify-between gap-x-3 gap-y-1">
              <span className="min-w-0 flex-1 basis-36 wrap-anywhere">{title || template_key}</span>
              <Select
                aria-label={title || template_key}
                className="w-42"
                value={providers.routes[template_key] ?? providers.default}
                onChange={(provider) => onChange({ ...providers.routes, [template_key]: provider })}
                options={PROVIDERS.map((value) => ({ value, label: SMS_PROVIDER_LABELS[value] }))}
              />
            </div>
          ))
        }
      </Loaded>
    </div>
  )
}
