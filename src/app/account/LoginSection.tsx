import { type FormEvent, useState } from 'react'
import { hapticSuccess } from '#/core/haptics'
import { changeUsername, normalizeLogin } from '#/core/session/logins'
import { Button } from '#/core/ui/Button'
import { Field } from '#/core/ui/form/Field'
import { LoginInput } from '#/core/ui/form/LoginInput'
import { notify, showError } from '#/core/ui/toast'

type LoginSectionProps = {
  userId: string
  username: string
  onChanged: (username: string) => void
  onClose: () => void
}

export function LoginSection({ userId, username, onChanged, onClose }: LoginSectionProps) {
  const [typed, setTyped] = useState<string>()
  const text = typed ?? username
  const [saving, setSaving] = useState(false)

  async function save(event: FormEvent) {
    event.preventDefault()
    const login = normalizeLogin(text)
    if (login && login === username) return onClose()
    setSaving(true)
    const error = await changeUsername(userId, login).catch(() => 'Loginni saqlashda xatolik')
    setSaving(false)
    if (error) return showError(error)
    hapticSuccess()
    notify.success('Login yangilandi ✅', { description: `Endi "${login}" bilan kirasiz` })
    setTyped(undefined)
    onChanged(login)
  }

  return (
    <form noValidate onSubmit={save} className="grid gap-3">
      <Field label="Login" hint="3–24 belgi · kichik harflar, raqamlar va _ belgisi">
        <LoginInput placeholder="masalan: manager01" value={text} onChange={(event) => setTyped(event.target.value.toLowerCase())} />
      </Field>
      <Button type="submit" variant="quiet" busy={saving}>
        Loginni saqlash
      </Button>
    </form>
  )
}
