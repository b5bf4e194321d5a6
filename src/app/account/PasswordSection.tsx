import { Copy, Sparkles } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { backendClient } from '#/core/backend/client'
import { copyText } from '#/core/clipboard'
import { hapticSuccess, hapticTap } from '#/core/haptics'
import { PasswordStrengthMeter } from '#/core/session/PasswordStrengthMeter'
import { evaluatePassword, generateStrongPassword, type PasswordContext } from '#/core/session/passwords'
import { Button } from '#/core/ui/Button'
import { Field } from '#/core/ui/form/Field'
import { PasswordInput } from '#/core/ui/form/PasswordInput'
import { notify, showError } from '#/core/ui/toast'

async function copyPassword(password: string) {
  try {
    await copyText(password)
    hapticTap()
    notify.info('Nusxalandi', { description: 'Parol vaqtincha xotiraga olindi' })
  } catch {
    notify.error('Nusxalash imkonsiz', { description: "Parolni qo'lda ko'chirib oling" })
  }
}

/** True when the account has its new password, and every other device needs it. */
async function changePassword(password: string): Promise<boolean> {
  const { error } = await backendClient.auth.updateUser({ password })
  if (error) return false
  await backendClient.auth.signOut({ scope: 'others' }).catch(() => {})
  return true
}

export function PasswordSection({ context }: { context: PasswordContext }) {
  const [password, setPassword] = useState('')
  const [repeated, setRepeated] = useState('')
  const [visible, setVisible] = useState(false)
  const [saving, setSaving] = useState(false)
  const evaluation = evaluatePassword(password, context)
  const differs = password !== repeated

  function suggest() {
    hapticTap()
    setPassword(generateStrongPassword())
    setRepeated('')
    setVisible(true)
  }

  async function save(event: FormEvent) {
    event.preventDefault()
    if (!evaluation.acceptable) return notify.error('Parol yetarli kuchli emas', { description: evaluation.error || evaluation.tips[0] })
    if (differs) return showError('Parollar mos kelmadi')
    setSaving(true)
    const changed = await changePassword(password).catch(() => false)
    setSaving(false)
    if (!changed) return showError('Parolni yangilashda xatolik')
    setPassword('')
    setRepeated('')
    hapticSuccess()
    notify.success('Parol yangilandi ✅', {
      description: 'Boshqa qurilmalar tizimdan chiqarildi. Keyingi kirishda yangi paroldan foydalaning',
    })
  }

  const copyButton = password && (
    <button
      type="button"
      aria-label="Parolni nusxalash"
      className="grid size-11 place-items-center rounded-field"
      onClick={() => copyPassword(password)}
    >
      <Copy aria-hidden size={20} />
    </button>
  )
  return (
    <form noValidate onSubmit={save} className="grid gap-3 border-t pt-4">
      <Field label="Yangi parol">
        <PasswordInput
          autoComplete="new-password"
          placeholder="Kamida 8 belgi · A-Z, a-z, 0-9"
          visible={visible}
          onVisibleChange={setVisible}
          action={copyButton}
          value={password}
          onChange={(event) => setPassword(event.target.value)}
        />
      </Field>
      <Field label="Parolni takrorlang" error={repeated && differs && 'Parollar mos kelmadi'}>
        <PasswordInput
          autoComplete="new-password"
          placeholder="Parolni takrorlang"
          visible={visible}
          value={repeated}
          onChange={(event) => setRepeated(event.target.value)}
        />
      </Field>
      <Button variant="link" size="small" className="justify-self-start" onClick={suggest}>
        <Sparkles aria-hidden />
        Kuchli parol yaratish
      </Button>
      <PasswordStrengthMeter password={password} context={context} />
      <Button type="submit" busy={saving} disabled={!evaluation.acceptable || differs}>
        Parolni yangilash
      </Button>
    </form>
  )
}
