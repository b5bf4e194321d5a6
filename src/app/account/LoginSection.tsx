import { type FormEvent, useState } from 'react'
import { changeRememberedLogin } from '#/app/signIn/rememberedLogin'
import { hapticSuccess } from '#/core/haptics'
import { useSaveOnce } from '#/core/query/useSaveOnce'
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
  const { save, isSaving } = useSaveOnce((login: string) => changeUsername(userId, login))

  async function submit(event: FormEvent) {
    event.preventDefault()
    const login = normalizeLogin(text)
    if (login && login === username) return onClose()
    const result = await save(login)
    if (!result) return
    if (!result.ok) return showError(result.error)
    hapticSuccess()
    changeRememberedLogin(username, login)
    notify.success('Login yangilandi ✅', { description: `Endi "${login}" bilan kirasiz` })
    setTyped(undefined)
    onChanged(login)
  }

  return (
    <form noValidate onSubmit={submit} className="grid gap-3">
      <Field label="Login" hint="3–24 belgi · kichik harflar, raqamlar va _ belgisi">
        <LoginInput placeholder="masalan: manager01" value={text} onChange={(event) => setTyped(event.target.value.toLowerCase())} />
      </Field>
      <Button type="submit" variant="quiet" busy={isSaving}>
        Loginni saqlash
      </Button>
    </form>
  )
}
