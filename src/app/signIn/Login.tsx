import { Check } from 'lucide-react'
import { type FormEvent, Suspense, useEffect, useRef, useState } from 'react'
import { Link } from 'react-router'
import { toFriendlyError } from '#/core/backend/errors'
import { isTestServerActive } from '#/core/backend/remoteConfig'
import { hapticSuccess, hapticTap } from '#/core/haptics'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { formatPharmacyCode, LOGIN_MIN_LENGTH, normalizeLogin, normalizePharmacyCode } from '#/core/session/logins'
import { PharmacyLogo } from '#/core/session/PharmacyLogo'
import { getCachedLogoUrl } from '#/core/session/pharmacyLogo'
import { useAuth } from '#/core/session/useAuth'
import { Button, buttonClasses } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { LoginInput } from '#/core/ui/form/LoginInput'
import { maskField } from '#/core/ui/form/maskedEdit'
import { PasswordInput } from '#/core/ui/form/PasswordInput'
import { lazyDialog } from '#/core/ui/lazyDialog'
import { Notice } from '#/core/ui/Notice'
import { dismissToasts, showError } from '#/core/ui/toast'
import { useVersionName } from '#/device/useVersionName'
import { readSignInStart } from './rememberedLogin'
import { SignInFrame } from './SignInFrame'
import { type Credentials, signInWithPharmacyCode, WRONG_SIGN_IN, withinLimit } from './signIn'

const HudLoader = lazyDialog(async () => (await import('./HudLoader')).HudLoader)
const ForgotPasswordDialog = lazyDialog(async () => (await import('./ForgotPasswordDialog')).ForgotPasswordDialog)

const SIGN_IN_LIMIT_MS = 15_000

const maskCode = (typed: string) => formatPharmacyCode(normalizePharmacyCode(typed))

type SignInField = 'code' | 'login' | 'password'
/** Without a field nothing of what was typed is wrong. */
type Refusal = { text: string; field?: SignInField }

function findInputError(code: string, login: string, password: string): Refusal | undefined {
  if (code.length !== 6) return { text: "Dorixona ID 6 xonali raqam (ro'yxatdan o'tganda berilgan)", field: 'code' }
  if (!login || !password) return { text: 'Login va parolni kiriting', field: login ? 'password' : 'login' }
  if (login.length < LOGIN_MIN_LENGTH) return { text: "Login kamida 3 belgidan iborat bo'lishi kerak", field: 'login' }
  return password.length < 4 ? { text: "Parolni to'liq kiriting", field: 'password' } : undefined
}

function shake(element: HTMLElement | null) {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return
  element?.animate({ translate: [0, -10, 9, -6, 4, 0].map((x) => `${x}px`) }, { duration: 420 })
}

export function Login() {
  const { hasExpired } = useAuth()
  const versionName = useVersionName()
  const [start] = useState(readSignInStart)
  const [code, setCode] = useState(start.code)
  const [login, setLogin] = useState(start.login)
  const [password, setPassword] = useState('')
  const [remember, setRemember] = useState(start.remember)
  const [passwordVisible, setPasswordVisible] = useState(false)
  const [forgotOpen, setForgotOpen] = useState<boolean>()
  const [refusal, setRefusal] = useState<Refusal>()
  const sheet = useRef<HTMLDivElement>(null)
  const form = useRef<HTMLFormElement>(null)
  const { save, isSaving: busy } = useSaveOnce(async (credentials: Credentials) => {
    const refusal = await withinLimit(signInWithPharmacyCode(credentials), SIGN_IN_LIMIT_MS, 'login')
    return { ok: !refusal, refusal }
  })

  // The button that was pressed could not keep the focus while it was busy: a screen reader would begin at the top.
  useEffect(() => {
    if (refusal && !busy) form.current?.querySelector<HTMLElement>(`[name="${refusal.field ?? 'enter'}"]`)?.focus()
  }, [refusal, busy])

  function refuse(reason: Refusal) {
    showError(reason.text)
    shake(sheet.current)
    setRefusal(reason)
  }

  const marks = (field: SignInField) => ({ name: field, 'aria-invalid': refusal?.field === field || undefined })

  async function submit(event: FormEvent) {
    event.preventDefault()
    const normalized = normalizeLogin(login)
    const inputError = findInputError(code, normalized, password)
    if (inputError) return refuse(inputError)
    dismissToasts()
    const result = await save({ code, login: normalized, password, remember })
    if (!result) return
    if (!result.ok) return refuse({ text: result.refusal, field: result.refusal === WRONG_SIGN_IN ? 'password' : undefined })
    // The session that has just begun leads away from this page.
    hapticSuccess()
  }

  return (
    <SignInFrame header={<Brand />} sheetRef={sheet}>
      {hasExpired && <ExpiredNotice />}
      <form ref={form} noValidate onSubmit={submit} onChange={() => setRefusal(undefined)} className="grid gap-4">
        <Field label="Dorixona ID">
          <Input
            {...marks('code')}
            required
            inputMode="numeric"
            autoComplete="organization"
            placeholder="123 456"
            className="font-semibold text-xl tracking-[0.18em] placeholder:font-normal"
            value={formatPharmacyCode(code)}
            onChange={(event) => setCode(normalizePharmacyCode(maskField(event, formatPharmacyCode(code), maskCode)))}
          />
        </Field>
        <Field label="Login">
          <LoginInput {...marks('login')} required placeholder="login" value={login} onChange={(event) => setLogin(event.target.value)} />
        </Field>
        <Field label="Parol">
          <PasswordInput
            {...marks('password')}
            required
            autoComplete="current-password"
            placeholder="••••••••"
            visible={passwordVisible}
            onVisibleChange={setPasswordVisible}
            value={password}
            onChange={(event) => setPassword(event.target.value)}
          />
        </Field>
        <div className="-my-1.5 flex flex-wrap items-center justify-between gap-x-2">
          <RememberToggle on={remember} onChange={setRemember} />
          <Button
            variant="link"
            size="small"
            className="-mx-2"
            onClick={() => {
              hapticTap()
              setForgotOpen(true)
            }}
          >
            Parolni unutdingizmi?
          </Button>
        </div>
        <Button type="submit" name="enter" disabled={busy} aria-busy={busy}>
          {busy ? 'Kirish...' : 'Kirish'}
        </Button>
      </form>
      <section className="mt-5 flex flex-wrap items-center justify-between gap-x-3 gap-y-2 rounded-card bg-sunken py-2 pr-2 pl-4">
        <p className="flex-1 basis-32 text-ink-2 text-sm">Dorixonangiz hali ulanmaganmi?</p>
        <Link to="/register" onClick={hapticTap} className={buttonClasses({ variant: 'outline', size: 'small' }, 'grow')}>
          Ro'yxatdan o'tish
        </Link>
      </section>
      {isTestServerActive() && <LeaveTestServer />}
      <p className="mt-4 text-center text-ink-3 text-xs">Xodimlar loginini direktor beradi{versionName && ` · v${versionName}`}</p>
      <Suspense>{busy && <HudLoader light label="Tizimga kirish" />}</Suspense>
      {forgotOpen !== undefined && (
        <Suspense>
          <ForgotPasswordDialog open={forgotOpen} onOpenChange={setForgotOpen} />
        </Suspense>
      )}
    </SignInFrame>
  )
}

/** The session has ended without its owner's doing, and what he had entered still waits for him. */
function ExpiredNotice() {
  const [keepsRecords, setKeepsRecords] = useState(false)
  useEffect(() => {
    const counting = import('#/core/offline/allAccounts').then(({ countAllWaiting }) => countAllWaiting())
    counting.then((waiting) => setKeepsRecords(waiting > 0)).catch(() => undefined)
  }, [])
  return (
    <Notice title="Sessiya tugadi. Qaytadan kiring." className="mb-5">
      {keepsRecords && 'Telefonda yuborilmagan yozuvlar bor: egasi kirganda yuboriladi.'}
    </Notice>
  )
}

/** Who has no account on the test server, or finds it dead, must get back to his own. */
function LeaveTestServer() {
  const [isLeaving, setIsLeaving] = useState(false)
  async function leave() {
    setIsLeaving(true)
    try {
      await (await import('#/device/testServer')).chooseTestServer(false)
    } catch (error) {
      showError(toFriendlyError(error))
      setIsLeaving(false)
    }
  }
  return (
    <Button variant="outline" className="mt-4 w-full" busy={isLeaving} onClick={leave}>
      Oddiy rejimga qaytish
    </Button>
  )
}

/** The form needs that room. */
const NOT_WITH_KEYBOARD = '[@media(max-height:600px)]:hidden'

function Brand() {
  return (
    <>
      <div className={NOT_WITH_KEYBOARD}>
        <PharmacyLogo url={getCachedLogoUrl()} size={64} className="rounded-[18px] bg-white p-1" />
      </div>
      <h1 className="mt-5 font-bold text-3xl tracking-tight [@media(max-height:600px)]:mt-0">Volmira</h1>
      <p className={`mt-1 text-white/80 ${NOT_WITH_KEYBOARD}`}>Dorixona boshqaruv tizimiga kirish</p>
    </>
  )
}

function RememberToggle({ on, onChange }: { on: boolean; onChange: (on: boolean) => void }) {
  return (
    <button
      type="button"
      aria-pressed={on}
      className="flex h-11 items-center gap-2.5 rounded-field pr-2 font-medium text-ink-2 text-sm"
      onClick={() => {
        hapticTap()
        onChange(!on)
      }}
    >
      <span
        aria-hidden
        className={classes(
          'grid size-5 shrink-0 place-items-center rounded-md border',
          on ? 'border-primary bg-primary text-white' : 'border-ink-3',
        )}
      >
        {on && <Check size={14} strokeWidth={3} />}
      </span>
      Eslab qolish
    </button>
  )
}
