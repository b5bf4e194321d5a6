import { BriefcaseBusiness, CircleCheck, CircleX, type LucideIcon, TriangleAlert, UserRound, Wallet, WandSparkles } from 'lucide-react'
import { type FormEvent, type ReactNode, useState } from 'react'
import { formatYmd, parseYmd } from '#/core/days'
import { toAmount } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { useBranches } from '#/core/query/referenceData'
import { validateLogin } from '#/core/session/logins'
import { PasswordStrengthMeter } from '#/core/session/PasswordStrengthMeter'
import { generateStrongPassword } from '#/core/session/passwords'
import { ROLE_LABELS, type Role } from '#/core/session/roles'
import { Button } from '#/core/ui/Button'
import { DialogFooter } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { LoginInput } from '#/core/ui/form/LoginInput'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { NativeDateField } from '#/core/ui/form/NativeDateField'
import { NativeTimeField } from '#/core/ui/form/NativeTimeField'
import { PasswordInput } from '#/core/ui/form/PasswordInput'
import { PhoneInput } from '#/core/ui/form/PhoneInput'
import { Select } from '#/core/ui/form/Select'
import { Loaded } from '#/core/ui/Loaded'
import { Notice } from '#/core/ui/Notice'
import { Spinner } from '#/core/ui/Spinner'
import { notify } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { OpenWages } from '#/payroll/OpenWages'
import { useSalaryRow } from '#/payroll/useSalaryRow'
import type { StaffMember } from '../staffDirectory'
import {
  chooseBranch,
  endsTooEarly,
  hireDayOf,
  type Mistake,
  passwordContextOf,
  type UserFormValues,
  validateNewLogin,
  validateUserForm,
} from './accountForm'
import type { LoginState } from './useLoginState'

type UserFormProps = {
  form: UserFormValues
  onChange: (form: UserFormValues) => void
  /** A new account has a login and a password. */
  login?: LoginState
  /** As he is stored. */
  edited?: StaffMember
  isSaving: boolean
  onSubmit: () => void
  /** Stands before the button. */
  children?: ReactNode
}

/** Makes an account, or changes the working data of one. */
export function UserForm({ form, onChange, login, edited, isSaving, onSubmit, children }: UserFormProps) {
  const [mistake, setMistake] = useState<Mistake>()
  const change = (values: Partial<UserFormValues>) => {
    setMistake(undefined)
    onChange({ ...form, ...values })
  }
  const errorAt = (field: Mistake['field']) => mistake?.field === field && (mistake.text ?? mistake.title)
  const fields = { form, change, errorAt }
  const isOtherSalary = edited !== undefined && toAmount(form.baza_maosh) !== edited.baza_maosh
  // What nobody has been asked yet must not be saved.
  const { row, isLoading: isBoardAwaited } = useSalaryRow(edited?.user_id, edited?.branch_id ?? null, isOtherSalary)
  const unpaidPeriods = row ? row.owed.length : 0

  function submit(event: FormEvent) {
    event.preventDefault()
    const found = validateUserForm(form, undefined, unpaidPeriods > 0) ?? (login && validateNewLogin(form, login))
    setMistake(found)
    if (found) notify.error(found.title, { description: found.text })
    else onSubmit()
  }

  return (
    <form noValidate onSubmit={submit} className="grid gap-5">
      <Section title="Shaxsiy" icon={UserRound}>
        <Field label="Ism" required error={errorAt('ism')}>
          <Input placeholder="To'liq ism" autoComplete="off" value={form.ism} onChange={(event) => change({ ism: event.target.value })} />
        </Field>
        <Field label="Telefon" error={errorAt('telefon')}>
          <PhoneInput value={form.telefon} onChange={(telefon) => change({ telefon })} />
        </Field>
        {login && <NewLoginFields {...fields} login={login} />}
      </Section>
      <WorkFields {...fields} edited={edited} />
      <SalaryFields {...fields} edited={edited} unpaidPeriods={unpaidPeriods} />
      {children}
      <DialogFooter>
        <Button type="submit" disabled={isSaving || isBoardAwaited || login === 'taken' || login === 'bad'} className="sm:w-full">
          {isSaving && <Spinner />}
          {isSaving ? 'Saqlanmoqda...' : edited ? 'Saqlash' : "Foydalanuvchi qo'shish"}
        </Button>
      </DialogFooter>
    </form>
  )
}

type FieldsProps = {
  form: UserFormValues
  change: (values: Partial<UserFormValues>) => void
  errorAt: (field: Mistake['field']) => ReactNode
}

function Section({ title, icon: Icon, children }: { title: string; icon: LucideIcon; children: ReactNode }) {
  return (
    <section className="grid gap-3">
      <h3 className="flex items-center gap-2">
        <Icon aria-hidden className="size-5 text-primary" />
        {title}
      </h3>
      {children}
    </section>
  )
}

const LOGIN_SIGNS: Partial<Record<LoginState, ReactNode>> = {
  checking: <Spinner />,
  ok: <CircleCheck aria-hidden className="size-5 text-success" />,
  taken: <CircleX aria-hidden className="size-5 text-destructive" />,
  bad: <CircleX aria-hidden className="size-5 text-destructive" />,
}

function NewLoginFields({ form, change, errorAt, login }: FieldsProps & { login: LoginState }) {
  const [visible, setVisible] = useState(false)
  const suggest = () => {
    change({ password: generateStrongPassword() })
    setVisible(true)
  }
  const complaint = login === 'taken' ? 'Bu login band — boshqasini tanlang' : login === 'bad' && validateLogin(form.username)
  return (
    <>
      <Field
        label="Login"
        required
        error={complaint || errorAt('username')}
        hint={login === 'ok' ? <span className="text-success">Login bo'sh ✓</span> : '3–24 belgi · kichik harflar, raqamlar va _'}
      >
        <LoginInput
          autoComplete="off"
          placeholder="masalan: sardor_01"
          value={form.username}
          // Always something: a field that gets its first sign is drawn anew, and would lose the focus.
          end={LOGIN_SIGNS[login] ?? <span className="size-5" />}
          onChange={(event) => change({ username: event.target.value.toLowerCase() })}
        />
      </Field>
      <Field label="Parol" required error={errorAt('password')}>
        <PasswordInput
          autoComplete="new-password"
          placeholder="Kamida 8 belgi · A-Z, a-z, 0-9"
          visible={visible}
          onVisibleChange={setVisible}
          value={form.password}
          onChange={(event) => change({ password: event.target.value })}
        />
      </Field>
      <Button variant="link" size="small" className="justify-self-start" onClick={suggest}>
        <WandSparkles aria-hidden />
        Kuchli parol yaratish
      </Button>
      <PasswordStrengthMeter password={form.password} context={passwordContextOf(form)} mode="admin" />
    </>
  )
}

const ROLES = (['direktor', 'menejer', 'xodim'] as const satisfies Role[]).map((value) => ({ value, label: ROLE_LABELS[value] }))

function WorkFields({ form, change, errorAt, edited }: FieldsProps & { edited?: StaffMember }) {
  const branches = useBranches()
  const isTooEarly = endsTooEarly(form)
  return (
    <Section title="Ish" icon={BriefcaseBusiness}>
      <Field label="Rol" required>
        <Select value={form.role} onChange={(role) => change({ role })} options={ROLES} />
      </Field>
      {form.role === 'direktor' && edited?.user_id && edited.role !== 'direktor' && (
        <OpenWages userId={edited.user_id} branchId={edited.branch_id} />
      )}
      <Loaded query={branches} failedTitle="Filiallar yuklanmadi" isField>
        {(known) => (
          <Field label="Filial" required={form.role !== 'direktor'} error={errorAt('branch_id')}>
            <ListChoice
              value={form.branch_id}
              onChange={(branch_id) => change(chooseBranch(form, branch_id, known))}
              options={known.map(({ id, nom }) => ({ value: id, label: nom }))}
              // A closed branch is not offered, but who worked there keeps it.
              placeholder={(form.branch_id && edited?.branches?.nom) || 'Tanlang'}
            />
          </Field>
        )}
      </Loaded>
      <div className="grid grid-cols-2 gap-3">
        <Field label="Ish boshlanishi">
          <NativeTimeField value={form.work_start_time} onChange={(work_start_time) => change({ work_start_time })} />
        </Field>
        <Field label="Ish tugashi" error={errorAt('work_end_time')}>
          <NativeTimeField value={form.work_end_time} onChange={(work_end_time) => change({ work_end_time })} />
        </Field>
      </div>
      {isTooEarly && (
        <div role="alert" className="font-medium text-destructive text-sm">
          <p>Tugash vaqti boshlanishdan keyin bo'lishi kerak</p>
          <p>Tungi smena uchun tugash vaqtini 23:59 qilib kiriting: tundan keyingi soatlar ham hisoblanadi.</p>
        </div>
      )}
    </Section>
  )
}

const UNPAID_SALARY = [
  { value: 'old', label: 'Eski maosh bilan: maosh endi oshdi yoki kamaydi' },
  { value: 'new', label: 'Yangi maosh bilan: eskisi xato kiritilgan' },
] as const

type SalaryFieldsProps = FieldsProps & { edited?: StaffMember; unpaidPeriods: number }

function SalaryFields({ form, change, errorAt, edited, unpaidPeriods }: SalaryFieldsProps) {
  const salary = toAmount(form.baza_maosh)
  return (
    <Section title="Oylik" icon={Wallet}>
      <Field label="Baza maosh (oylik)">
        <MoneyInput value={form.baza_maosh} onChange={(baza_maosh) => change({ baza_maosh })} end="so'm" />
      </Field>
      <Field label="Ishga kelgan kuni" error={errorAt('hired_at')}>
        <NativeDateField
          value={form.hired_at ? parseYmd(form.hired_at) : undefined}
          max={parseYmd(useToday())}
          onChange={(day) => change({ hired_at: formatYmd(day) })}
          onClear={() => change({ hired_at: '' })}
        />
      </Field>
      <Field label="Oldingi qarz">
        <MoneyInput value={form.initial_debt} onChange={(initial_debt) => change({ initial_debt })} end="so'm" />
      </Field>
      {!form.hired_at && (
        <Warning>{`Kelgan kun bo'lmasa, oylik kalendar oyi bo'yicha hisoblanadi va xodim "?" ro'yxatiga tushadi.`}</Warning>
      )}
      {edited && salary !== edited.baza_maosh && (
        <Warning>
          Maosh {formatUz(edited.baza_maosh)} → {formatUz(salary)}. Joriy va keyingi davrlarga qo'llanadi, to'langan davrlar o'zgarmaydi.
        </Warning>
      )}
      {unpaidPeriods > 0 && (
        <Field label={`Tugagan, lekin to'lanmagan davrlar (${unpaidPeriods} ta)`} required error={errorAt('unpaid_salary')}>
          <Select
            value={form.unpaid_salary}
            onChange={(unpaid_salary) => change({ unpaid_salary })}
            options={UNPAID_SALARY}
            placeholder="Qaysi maosh bilan?"
          />
        </Field>
      )}
      {edited && form.hired_at !== hireDayOf(edited) && (
        <Warning>Kelgan kun o'zgardi — oylik davrlari shu sanadan qayta hisoblanadi, eski to'lovlar avtomatik bog'lanadi.</Warning>
      )}
    </Section>
  )
}

const Warning = ({ children }: { children: ReactNode }) => (
  <Notice tone="warning" icon={TriangleAlert} title={<span className="font-medium text-sm">{children}</span>} />
)
