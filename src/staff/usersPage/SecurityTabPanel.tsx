import { useQuery } from '@tanstack/react-query'
import { LogOut, ShieldAlert, TriangleAlert, Wallet, WandSparkles } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import type { Outcome } from '#/core/backend/outcome'
import { formatDateTime } from '#/core/days'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { changeUsername, normalizeLogin } from '#/core/session/logins'
import { PasswordStrengthMeter } from '#/core/session/PasswordStrengthMeter'
import { evaluatePassword, generateStrongPassword } from '#/core/session/passwords'
import { isDirector } from '#/core/session/roles'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { LoginInput } from '#/core/ui/form/LoginInput'
import { PasswordInput } from '#/core/ui/form/PasswordInput'
import { Loaded } from '#/core/ui/Loaded'
import { Notice } from '#/core/ui/Notice'
import { notify, showError } from '#/core/ui/toast'
import type { StaffMember } from '../staffDirectory'
import { ACCOUNT_STATUSES, type AccountStatus, toAccountStatus } from './accountStatus'
import { loadSecurityHistory, type SecurityHistoryEntry, updateUserCredentials } from './accounts'

type SecurityUser = Pick<StaffMember, 'ism' | 'role' | 'telefon' | 'username' | 'email' | 'status'> & { user_id: string }
type SecurityTabPanelProps = { user: SecurityUser; onChanged: () => void }

/** What a director can do to an account. Each of them is asked for once more. */
type Action = 'email' | 'password' | 'status' | 'signout'

export function SecurityTabPanel({ user, onChanged }: SecurityTabPanelProps) {
  const { user_id, ism, telefon } = user
  const current = user.username ?? ''
  const [typedLogin, setTypedLogin] = useState('')
  const [password, setPassword] = useState('')
  const [visible, setVisible] = useState(false)
  const stored = toAccountStatus(user.status)
  const [status, setStatus] = useState(stored)
  const [asked, setAsked] = useState<Action>()
  const login = normalizeLogin(typedLogin)
  const context = { username: current, name: ism, phone: telefon }
  const evaluation = evaluatePassword(password, context, 'admin')

  const { save, isSaving } = useSaveOnce((action: Action): Promise<Outcome> => {
    if (action === 'email') return changeUsername(user_id, login)
    if (action === 'password') return updateUserCredentials({ user_id, new_password: password, sign_out_all: true })
    if (action === 'status') return updateUserCredentials({ user_id, status })
    return updateUserCredentials({ user_id, sign_out_all: true })
  })

  async function run(action: Action) {
    setAsked(undefined)
    const result = await save(action)
    if (!result) return
    if (!result.ok) {
      onChanged() // its answer may have got lost after the change
      return showError(result.error)
    }
    if (action === 'email') {
      setTypedLogin('')
      notify.success('Login yangilandi ✅', { description: `Xodim endi "${login}" bilan kiradi` })
    } else if (action === 'password') {
      setPassword('')
      setVisible(false)
      notify.success('Parol yangilandi ✅', { description: 'Xodim barcha qurilmalardan chiqarildi' })
    } else if (action === 'status') notify.success('Status yangilandi ✅')
    else return notify.success('Sessionlar tugatildi', { description: 'Xodim barcha qurilmalardan chiqarildi' })
    onChanged()
  }

  const phrases: Record<Action, string> = {
    email: `loginni "${current || '—'}" → "${login}" ga`,
    password: 'parolni yangilamoqchisiz va u barcha qurilmalardan chiqariladi',
    signout: 'barcha sessionlarni tugatmoqchisiz',
    status: `statusni "${ACCOUNT_STATUSES[status].label}" qilib`,
  }
  return (
    <div className="grid gap-3">
      <Notice title="Xavfsizlik zonasi" tone="warning" icon={ShieldAlert}>
        Direktor login va parolni istalgan vaqtda o'zgartirishi mumkin. Har bir o'zgarish tarixga yoziladi.
      </Notice>

      <Section title="Login">
        <Field label="Hozirgi login">
          <Input readOnly value={current || '—'} />
        </Field>
        <Field label="Yangi login" hint="3–24 belgi · kichik harflar, raqamlar va _ (katta harflar avtomatik kichraytiriladi)">
          <LoginInput
            autoComplete="off"
            placeholder="masalan: manager01"
            value={typedLogin}
            onChange={(event) => setTypedLogin(event.target.value.toLowerCase().replace(/\s/g, ''))}
          />
        </Field>
        <Button variant="quiet" disabled={isSaving || !login || login === current} onClick={() => setAsked('email')}>
          Loginni o'zgartirish
        </Button>
      </Section>

      <Section title="Parol">
        <Field label="Yangi parol" error={password && evaluation.error}>
          <PasswordInput
            autoComplete="new-password"
            placeholder="Kamida 6 belgi"
            visible={visible}
            onVisibleChange={setVisible}
            action={
              <button
                type="button"
                title="Kuchli parol yaratish"
                aria-label="Kuchli parol yaratish"
                className="grid size-11 place-items-center rounded-field"
                onClick={() => {
                  setPassword(generateStrongPassword())
                  setVisible(true)
                }}
              >
                <WandSparkles aria-hidden size={20} />
              </button>
            }
            value={password}
            onChange={(event) => setPassword(event.target.value)}
          />
        </Field>
        <PasswordStrengthMeter password={password} context={context} mode="admin" />
        <Button variant="quiet" disabled={isSaving || !evaluation.acceptable} onClick={() => setAsked('password')}>
          Parolni yangilash
        </Button>
      </Section>

      <Section title="Account statusi" end={<StatusBadge status={status} />}>
        <StatusChoice value={status} onChange={setStatus} />
        <Button variant="quiet" disabled={isSaving || status === stored} onClick={() => setAsked('status')}>
          Statusni saqlash
        </Button>
      </Section>

      <Section title="Sessionlar">
        <p className="text-ink-2">Xodimni barcha qurilmalardan chiqarish</p>
        <Button variant="outline" className="text-warning" disabled={isSaving} onClick={() => setAsked('signout')}>
          <LogOut aria-hidden />
          Chiqarish
        </Button>
      </Section>

      <History userId={user_id} email={user.email} />

      <AlertDialog
        open={asked !== undefined}
        onOpenChange={() => setAsked(undefined)}
        title={
          <span className="text-destructive">
            <TriangleAlert aria-hidden className="mr-2 inline size-5 -translate-y-0.5" />
            Tasdiqlash
          </span>
        }
        description={
          <>
            Siz xodim <b>{ism}</b> uchun {asked && phrases[asked]} o'zgartirmoqchimisiz? Bu amal xavfsizlik tarixiga yoziladi.
          </>
        }
        confirmLabel="Ha, tasdiqlayman"
        destructive
        busy={isSaving}
        onConfirm={() => asked && void run(asked)}
      >
        {asked === 'status' && status !== 'approved' && !isDirector(user.role) && (
          <Notice tone="warning" icon={Wallet} title="Arxivga olinguncha oyligi hisoblanib boradi" />
        )}
      </AlertDialog>
    </div>
  )
}

function Section({ title, end, children }: { title: string; end?: ReactNode; children: ReactNode }) {
  return (
    <Card className="grid gap-3">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h3>{title}</h3>
        {end}
      </div>
      {children}
    </Card>
  )
}

function StatusBadge({ status }: { status: AccountStatus }) {
  const { label, tone, icon: Icon } = ACCOUNT_STATUSES[status]
  return (
    <Badge tone={tone}>
      <Icon aria-hidden className="size-4" />
      {label}
    </Badge>
  )
}

function StatusChoice({ value, onChange }: { value: AccountStatus; onChange: (status: AccountStatus) => void }) {
  return (
    <fieldset aria-label="Account statusi" className="grid gap-2">
      {(['approved', 'blocked', 'disabled'] as const).map((status) => {
        const { label, tone, icon: Icon } = ACCOUNT_STATUSES[status]
        const isChosen = status === value
        return (
          <Button
            key={status}
            variant="outline"
            aria-pressed={isChosen}
            className={classes('justify-start text-left', isChosen && `tone-${tone} border-current`)}
            onClick={() => onChange(status)}
          >
            <Icon aria-hidden />
            {label}
          </Button>
        )
      })}
    </fieldset>
  )
}

const SECURITY_ACTION_LABELS: Readonly<Record<string, string>> = {
  email_change: "📧 Email o'zgartirildi",
  password_reset: '🔑 Parol yangilandi',
  sign_out_all: '🚪 Sessionlar tugatildi',
  status_change: "🛡 Status o'zgardi",
}

/** As it was when the panel opened. */
function History({ userId, email }: { userId: string; email: string | null }) {
  const query = useQuery({
    queryKey: ['securityHistory', userId],
    queryFn: () => loadSecurityHistory(userId, email),
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  })
  return (
    <Section title="Faollik tarixi">
      <Loaded query={query}>
        {(entries) =>
          entries.length === 0 ? (
            <p className="text-ink-3">Hech qanday yozuv yo'q</p>
          ) : (
            <ul className="max-h-72 overflow-y-auto">
              {entries.map((entry) => (
                <HistoryEntry key={entry.id} entry={entry} />
              ))}
            </ul>
          )
        }
      </Loaded>
    </Section>
  )
}

function HistoryEntry({ entry }: { entry: SecurityHistoryEntry }) {
  const isChange = entry.kind === 'change'
  const facts = [formatDateTime(entry.at), entry.ip_address, !isChange && `${entry.attempt_count} urinish`].filter(Boolean)
  return (
    <li className="border-t py-2 text-sm first:border-t-0">
      <p className="font-medium">{isChange ? (SECURITY_ACTION_LABELS[entry.action] ?? entry.action) : '🔓 Login urinishi'}</p>
      <p className="text-ink-3">{facts.join(' • ')}</p>
      {isChange && entry.old_value && entry.new_value && (
        <p className="truncate text-ink-2">
          {entry.old_value} → {entry.new_value}
        </p>
      )}
    </li>
  )
}
