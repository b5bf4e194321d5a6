import { KeyRound } from 'lucide-react'
import { useState } from 'react'
import { callFunction } from '#/core/backend/callFunction'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Input } from '#/core/ui/form/Input'
import { notify } from '#/core/ui/toast'
import type { SmsProviderStatus } from '../smsBalance'
import { SMS_PROVIDER_LABELS, type SmsProvider } from '../smsText'

const NO_KEYS = { eskiz_email: '', eskiz_password: '', eskiz_from: '', smsxabarnoma_key: '', smsxabarnoma_sender: '' }

type Request = { body: Record<string, string>; done: string }
type SmsProviderKeysProps = { status: SmsProviderStatus; onStatusChange: (status: SmsProviderStatus) => void }

/** Keys go into the request and nowhere else: the server keeps them, and answers hints. */
export function SmsProviderKeys({ status: { eskiz, smsxabarnoma }, onStatusChange }: SmsProviderKeysProps) {
  const [keys, setKeys] = useState(NO_KEYS)
  const { save, isSaving } = useSaveOnce(({ body }: Request) => callFunction<SmsProviderStatus>('sms-provider-status', body))

  async function send(request: Request) {
    const result = await save(request)
    if (!result) return
    if (!result.ok) return notify.error(result.error)
    onStatusChange(result.data)
    notify.success(request.done)
    setKeys(NO_KEYS)
  }

  const field = (name: keyof typeof NO_KEYS, placeholder: string) => ({
    placeholder,
    'aria-label': placeholder,
    value: keys[name],
    autoCapitalize: 'none',
    spellCheck: false,
    onChange: (event: { target: { value: string } }) => setKeys({ ...keys, [name]: event.target.value }),
  })
  const clearButton = (provider: SmsProvider) => {
    const name = SMS_PROVIDER_LABELS[provider]
    const request = { body: { action: 'clear', provider }, done: `${name} kaliti o'chirildi` }
    return (
      <Button
        variant="outline"
        size="small"
        className="justify-self-start text-destructive"
        disabled={isSaving}
        onClick={() => send(request)}
      >
        {name} kalitini o'chirish
      </Button>
    )
  }

  return (
    <section className="grid gap-4 rounded-field border p-3.5">
      <div>
        <h3 className="text-base">
          <KeyRound aria-hidden className="mr-2 inline size-5 -translate-y-0.5 text-primary" />
          SMS hisobingiz kalitlari
        </h3>
        <p className="text-ink-3 text-sm">Kalitlar tekshiriladi va shifrlangan holda saqlanadi.</p>
      </div>
      <div className="grid gap-2">
        <h4 className="font-semibold wrap-anywhere">Eskiz {eskiz?.configured && `· ulangan (${eskiz.email_hint ?? ''})`}</h4>
        <Input {...field('eskiz_email', 'Eskiz email')} type="email" autoComplete="off" />
        <Input {...field('eskiz_password', 'Eskiz parol / kalit')} type="password" autoComplete="new-password" />
        <Input {...field('eskiz_from', `Jo'natuvchi nomi (${eskiz?.from || '4546'})`)} autoComplete="off" />
        {eskiz?.configured && clearButton('eskiz')}
      </div>
      <div className="grid gap-2">
        <h4 className="font-semibold wrap-anywhere">
          SMSXabarnoma {smsxabarnoma?.configured && `· ulangan (…${smsxabarnoma.key_hint ?? ''})`}
        </h4>
        <Input {...field('smsxabarnoma_key', 'API kalit')} type="password" autoComplete="new-password" />
        <Input {...field('smsxabarnoma_sender', "Jo'natuvchi nomi")} autoComplete="off" />
        {smsxabarnoma?.configured && clearButton('smsxabarnoma')}
      </div>
      <Button
        busy={isSaving}
        disabled={Object.values(keys).every((value) => value === '')}
        onClick={() => send({ body: { action: 'save', ...keys }, done: 'Kalitlar tekshirildi va saqlandi' })}
      >
        Tekshirib saqlash
      </Button>
    </section>
  )
}
