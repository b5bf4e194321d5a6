/*
 * Collects the data of a new pharmacy and hands the registered one to its parent. A submit first
 * goes through the check on the device, which stops at the first error, and then through the
 * request under a time limit. Results travel as texts to show, an empty one meaning success. One
 * object holds all fields, and at most one field error is kept, which the next edit removes.
 */
import { ArrowLeft } from 'lucide-react'
import { type ChangeEvent, type FormEvent, useState } from 'react'
import { Link } from 'react-router'
import { hapticSuccess } from '#/core/haptics'
import { formatRegisterPhone } from '#/core/phone'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { normalizeLogin } from '#/core/session/logins'
import { Button } from '#/core/ui/Button'
import { Checkbox } from '#/core/ui/form/Checkbox'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { LoginInput } from '#/core/ui/form/LoginInput'
import { maskField } from '#/core/ui/form/maskedEdit'
import { PasswordInput } from '#/core/ui/form/PasswordInput'
import { Logo } from '#/core/ui/Logo'
import { dismissToasts, showError } from '#/core/ui/toast'
import { findRegistrationError, type NewPharmacy, type RegistrationError, type RegistrationForm, registerPharmacy } from './registration'
import { SignInFrame } from './SignInFrame'
import { withinLimit } from './signIn'

/**
 * Bounds the wait for a text, not the request: if the answer takes 35 seconds, the user reads the
 * timeout message at 30 and still gets to the ID at 35.
 */
const REGISTRATION_LIMIT_MS = 30_000

/**
 * The phone starts with 3 of the 12 digits that the check wants, so 9 are left to type.
 */
const EMPTY_FORM: RegistrationForm = {
  name: '',
  inn: '',
  phone: '+998 ',
  director_name: '',
  login: '',
  password: '',
  password2: '',
  consent: false,
}

export function RegistrationScreen({ onRegistered }: { onRegistered: (pharmacy: NewPharmacy) => void }) {
  const [form, setForm] = useState(EMPTY_FORM)
  // One switch for both password fields, turned from the first of them.
  const [passwordsVisible, setPasswordsVisible] = useState(false)
  const [refused, setRefused] = useState<RegistrationError>()

  // Takes just the fields that change. The error goes with an edit of another field too, since it
  // was found in the former values.
  function change(fields: Partial<RegistrationForm>) {
    // Builds on the latest state, so two changes before a render both survive.
    setForm((last) => ({ ...last, ...fields }))
    setRefused(undefined)
  }
  // False for a field without an error.
  const errorOf = (field: keyof RegistrationForm) => refused?.field === field && refused.text
  // For the fields kept exactly as typed. The INN, phone and login are filtered on each change
  // instead, and the names are trimmed only when sent.
  const text = (field: 'name' | 'director_name' | 'password' | 'password2') => ({
    value: form[field],
    onChange: (event: ChangeEvent<HTMLInputElement>) => change({ [field]: event.target.value }),
  })

  /** Also when the answer comes late: the director learns his pharmacy's ID only here. */
  async function register(entered: RegistrationForm): Promise<string> {
    const result = await registerPharmacy(entered)
    if (!result.ok) return result.error
    hapticSuccess()
    // Takes away a timeout message that a late answer may find on screen.
    dismissToasts()
    // The parent now renders another screen, and this form's state goes, passwords included.
    onRegistered(result.pharmacy)
    return ''
  }

  const { save, isSaving: busy } = useSaveOnce(async (entered: RegistrationForm) => {
    // register runs on when the limit ends the wait, which is why the steps after a success are
    // inside it and not behind this line.
    const error = await withinLimit(register(entered), REGISTRATION_LIMIT_MS, 'register')
    return { ok: !error, error }
  })

  async function submitRegistration(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault()
    const missing = findRegistrationError(form)
    setRefused(missing)
    // The consent has no error text at its checkbox, so this message is where its refusal shows.
    if (missing) return showError(missing.text)
    dismissToasts()
    // Sends the values as they stood at the submit; edits during the request do not reach it.
    const result = await save(form)
    if (result?.error) showError(result.error)
  }

  return (
    <SignInFrame header={<RegistrationHeader />}>
      <form noValidate onSubmit={submitRegistration} className="grid gap-4">
        <Field label="Dorixona nomi" error={errorOf('name')}>
          <Input required maxLength={120} autoComplete="organization" placeholder="Masalan: Shifo dorixonasi" {...text('name')} />
        </Field>
        <div className="grid gap-4 sm:grid-cols-2">
          <Field label="STIR (INN)" error={errorOf('inn')}>
            <Input
              required
              inputMode="numeric"
              placeholder="9 xonali"
              value={form.inn}
              onChange={(event) => change({ inn: event.target.value.replace(/\D/g, '').slice(0, 9) })}
            />
          </Field>
          <Field label="Telefon" error={errorOf('phone')}>
            <Input
              required
              type="tel"
              autoComplete="tel"
              value={form.phone}
              onChange={(event) => change({ phone: maskField(event, form.phone, formatRegisterPhone) })}
            />
          </Field>
        </div>
        <Field label="Direktor (F.I.Sh.)" error={errorOf('director_name')}>
          <Input required maxLength={80} autoComplete="name" placeholder="Ism Familiya" {...text('director_name')} />
        </Field>
        <Field label="Direktor logini" error={errorOf('login')} hint="Kichik lotin harflari, raqam yoki _ (3–24 belgi)">
          <LoginInput
            required
            placeholder="masalan: direktor"
            value={form.login}
            onChange={(event) => change({ login: normalizeLogin(event.target.value) })}
          />
        </Field>
        <div className="grid gap-4 sm:grid-cols-2">
          <Field label="Parol" error={errorOf('password')}>
            <PasswordInput
              required
              autoComplete="new-password"
              placeholder="kamida 8 belgi"
              visible={passwordsVisible}
              onVisibleChange={setPasswordsVisible}
              {...text('password')}
            />
          </Field>
          <Field label="Parolni takrorlang" error={errorOf('password2')}>
            <PasswordInput required autoComplete="new-password" visible={passwordsVisible} {...text('password2')} />
          </Field>
        </div>
        <Checkbox checked={form.consent} onChange={(consent) => change({ consent })} label="Kiritilgan ma'lumotlar to'g'ri." />
        <Button type="submit" disabled={busy} aria-busy={busy}>
          {busy ? "Ro'yxatdan o'tkazilmoqda..." : "Ro'yxatdan o'tish"}
        </Button>
      </form>
      <p className="mt-2 text-center text-ink-2 text-sm">
        Dorixonangiz ro'yxatdan o'tganmi?{' '}
        <Link to="/login" className="inline-block px-1 py-3 font-semibold text-primary">
          Kirish
        </Link>
      </p>
    </SignInFrame>
  )
}

/**
 * The arrow links to the sign-in page instead of going back in history, so it also works when this
 * page was opened directly.
 */
function RegistrationHeader() {
  return (
    <>
      <Link
        to="/login"
        aria-label="Orqaga"
        className="-ml-2 mb-4 grid size-11 place-items-center rounded-field focus-visible:outline-white active:bg-white/10"
      >
        <ArrowLeft aria-hidden />
      </Link>
      <div className="flex items-center gap-4">
        <Logo size={52} />
        <h1 className="font-bold text-2xl tracking-tight">Dorixonani ro'yxatdan o'tkazish</h1>
      </div>
    </>
  )
}
