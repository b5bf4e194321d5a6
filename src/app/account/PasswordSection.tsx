import { Copy, Sparkles } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { backendClient } from '#/core/backend/client'
import { copyText } from '#/core/clipboard'
import { hapticSuccess, hapticTap } from '#/core/haptics'
import { useSaveOnce } from '#/core/query/useSaveOnce'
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

/** Every other device needs the new password from now on. */
async function changePassword(password: string) {
  const { error } = await backendClient.auth.updateUser({ password }).catch((error: unknown) => ({ error }))
  if (error) return { ok: false }
  await backendClient.auth.signOut({ scope: 'others' }).catch(() => {})
  return { ok: true }
}

export function PasswordSection({ context }: { context: PasswordContext }) {
  const [password, setPassword] = useState('')
  const [repeated, setRepeated] = useState('')
  const [visible, setVisible] = useState(false)
  const { save, isSaving } = useSaveOnce(changePassword)
  const evaluation = evaluatePassword(password, context)
  const differs = password !== repeated

  function suggest() {
    hapticTap()
    setPassword(generateStrongPassword())
    setRepeated('')
    setVisible(true)
  }

  async function submit(event: FormEvent) {
    event.preventDefault()
    if (!evaluation.acceptable) return notify.error('Parol yetarli kuchli emas', { description: evaluation.error || evaluation.tips[0] })
    if (differs) return showError('Parollar mos kelmadi')
    const result = await save(password)
    if (!result) return
    if (!result.ok) return showError('Parolni yangilashda xatolik')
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
    <form noValidate onSubmit={submit} className="grid gap-3 border-t pt-4">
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
      <Button type="submit" busy={isSaving} disabled={!evaluation.acceptable || differs}>
        Parolni yangilash
      </Button>
    </form>
  )
}
