import { useQuery } from '@tanstack/react-query'
import { ChevronRight, CircleCheck } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useLocation, useNavigate, useParams } from 'react-router'
import { NO_CONNECTION } from '#/core/backend/errors'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { ActionBar } from '#/core/ui/ActionBar'
import { BackButton } from '#/core/ui/BackButton'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Loaded } from '#/core/ui/Loaded'
import { Logo } from '#/core/ui/Logo'
import { PageTitle } from '#/core/ui/PageTitle'
import { Skeleton } from '#/core/ui/Skeleton'
import { showError } from '#/core/ui/toast'
import { AboutBranch } from './clientBranchPage/AboutBranch'
import { FeedbackFields } from './clientBranchPage/FeedbackFields'
import { MedicineFields } from './clientBranchPage/MedicineFields'
import {
  checkFeedback,
  emptyFeedback,
  type PublicBranch,
  type PublicFeedback,
  publicBranchQuery,
  publicEmployeesQuery,
  publicPharmacyQuery,
  sendPublicFeedback,
} from './clientBranchPage/publicBranch'
import type { SubmissionKind } from './customers/customerRelations'

type Step = 'home' | 'about' | 'complaint_target' | 'complaint_form' | 'feedback' | 'medicine' | 'done'

/** What the form of a step sends. */
const KINDS: Partial<Record<Step, SubmissionKind>> = { complaint_form: 'complaint', feedback: 'feedback', medicine: 'medicine_request' }

/** How many pages of the browser's history lie between a step and the first one. */
const DEPTHS: Record<Step, number> = { home: 0, about: 1, complaint_target: 1, complaint_form: 2, feedback: 1, medicine: 1, done: 1 }

/** What a customer sees who has scanned the code in a branch. He needs no account. */
export function ClientBranchPage() {
  const { publicId = '' } = useParams()
  const branch = useQuery(publicBranchQuery(publicId))
  const pharmacy = useQuery(publicPharmacyQuery(publicId))
  return (
    <main className="mx-auto grid min-h-dvh max-w-lg content-start gap-4 px-4 pt-[max(1.5rem,env(safe-area-inset-top))] pb-[calc(max(1.5rem,env(safe-area-inset-bottom))+var(--action-bar,0px)+var(--keyboard-inset,0px))]">
      <Loaded query={branch} waiting={<PageSkeleton />} failedTitle={NO_CONNECTION}>
        {(found) =>
          pharmacy.isPending ? (
            <PageSkeleton />
          ) : found ? (
            <BranchSteps key={publicId} publicId={publicId} branch={found} pharmacy={pharmacy.data || 'Dorixona'} />
          ) : (
            <p className="py-20 text-center">QR kod yaroqsiz. Iltimos, xodimga murojaat qiling.</p>
          )
        }
      </Loaded>
    </main>
  )
}

type BranchStepsProps = { publicId: string; branch: PublicBranch; pharmacy: string }

function BranchSteps({ publicId, branch, pharmacy }: BranchStepsProps) {
  const { data: employees = [] } = useQuery(publicEmployeesQuery(publicId))
  const name = branch.display_name || pharmacy
  // In the browser's history, so that the phone's back key leaves a form and not the page.
  const step: Step = useLocation().state?.step ?? 'home'
  const navigate = useNavigate()
  const [feedback, setFeedback] = useState(emptyFeedback)
  const { save, isSaving } = useSaveOnce(({ kind, entry }: { kind: SubmissionKind; entry: PublicFeedback }) =>
    sendPublicFeedback(publicId, kind, entry),
  )

  /** The way back leaves no form behind it to which the back key could lead. */
  async function goTo(next: Step) {
    const steps = DEPTHS[step] - DEPTHS[next]
    const isWayBack = next === 'home' || next === 'done'
    const isBehind = isWayBack && steps > 0 && window.history.state?.idx >= steps
    if (isBehind) await goBack(steps)
    if (!isBehind || next === 'done') navigate('.', { state: { step: next }, replace: isWayBack })
    window.scrollTo(0, 0)
  }
  const goBack = (steps: number) =>
    new Promise((done) => {
      window.addEventListener('popstate', done, { once: true })
      navigate(-steps)
    })
  function startAnew(next: Step) {
    setFeedback(emptyFeedback)
    goTo(next)
  }

  async function send(kind: SubmissionKind) {
    const mistake = checkFeedback(kind, feedback)
    if (mistake) return showError(mistake)
    const result = await save({ kind, entry: feedback })
    if (result?.ok) startAnew('done')
    else if (result) showError(result.error)
  }

  const fields = { feedback, onChange: (change: Partial<PublicFeedback>) => setFeedback((before) => ({ ...before, ...change })) }
  const kind = KINDS[step]
  const contents: Record<Step, () => ReactNode> = {
    home: () => <Home onChoose={startAnew} />,
    about: () => <AboutBranch branch={branch} name={name} />,
    complaint_target: () => (
      <Card className="grid gap-3">
        <h2>Kim yoki nima haqida murojaat qilmoqchisiz?</h2>
        <Button variant="outline" onClick={() => goTo('complaint_form')}>
          👤 Xodim haqida
        </Button>
        <Button variant="outline" onClick={() => startAnew('complaint_form')}>
          🏥 Apteka/filial haqida
        </Button>
      </Card>
    ),
    complaint_form: () => (
      <Card className="grid gap-4">
        <FeedbackFields
          {...fields}
          employees={employees}
          label="Shikoyatingizni yozing"
          placeholder="Aptekamiz bilan bog‘liq muammoni yozing"
        />
      </Card>
    ),
    feedback: () => (
      <Card className="grid gap-4">
        <FeedbackFields {...fields} label="Fikringiz" placeholder="Xizmatimiz haqida fikringizni yozing" />
      </Card>
    ),
    medicine: () => (
      <Card className="grid gap-4">
        <MedicineFields {...fields} />
      </Card>
    ),
    done: () => (
      <Card className="grid justify-items-center gap-2 py-8 text-center">
        <CircleCheck aria-hidden className="size-14 text-success" />
        <h2 role="status">Arizangiz qabul qilindi.</h2>
        <p className="text-ink-2">Tez orada siz bilan bog‘lanamiz.</p>
        <Button className="mt-3" onClick={() => startAnew('home')}>
          Asosiy sahifaga qaytish
        </Button>
      </Card>
    ),
  }

  return (
    <>
      <PageTitle>{pharmacy}</PageTitle>
      <header className="grid justify-items-center gap-1 text-center wrap-anywhere">
        <Logo size={56} />
        <p className="mt-1 font-bold text-lg">{pharmacy.toUpperCase()}</p>
        <p className="text-ink-2">Assalomu alaykum! 👋</p>
        <h1 className="font-bold text-xl">Xush kelibsiz! {pharmacy}</h1>
        <p className="font-semibold">📍 {name}</p>
        {branch.address && <p className="text-ink-2 text-sm">{branch.address}</p>}
        {branch.work_hours_text && <p className="text-ink-2 text-sm">🕐 {branch.work_hours_text}</p>}
      </header>
      {step !== 'home' && step !== 'done' && <BackButton disabled={isSaving} onClick={() => startAnew('home')} />}
      {contents[step]()}
      {kind && (
        <ActionBar>
          <Button busy={isSaving} onClick={() => void send(kind)}>
            {isSaving ? 'Yuborilmoqda...' : 'Yuborish'}
          </Button>
        </ActionBar>
      )}
    </>
  )
}

const CHOICES = [
  { step: 'about', sign: 'ℹ️', label: 'Biz haqimizda', hint: 'Filial ma‘lumotlari' },
  { step: 'complaint_target', sign: '⚠️', label: 'Shikoyat qilish', hint: 'Muammoni bildirish' },
  { step: 'feedback', sign: '💬', label: 'Fikr-mulohaza', hint: 'Fikringizni qoldiring' },
  { step: 'medicine', sign: '💊', label: 'Dori zakaz qilish', hint: 'Dori so‘rovi yuborish' },
] as const

function Home({ onChoose }: { onChoose: (step: Step) => void }) {
  return (
    <div className="grid gap-3">
      {CHOICES.map(({ step, sign, label, hint }) => (
        <button
          key={step}
          type="button"
          onClick={() => onChoose(step)}
          className="card flex min-h-18 items-center gap-3 text-left active:bg-sunken"
        >
          <span className="min-w-0 flex-1">
            <span className="block font-semibold text-lg">
              {sign} {label}
            </span>
            <span className="block text-ink-3 text-sm">{hint}</span>
          </span>
          <ChevronRight aria-hidden className="size-5 shrink-0 text-ink-3" />
        </button>
      ))}
    </div>
  )
}

function PageSkeleton() {
  return (
    <>
      <Skeleton className="mx-auto h-40 w-3/4 rounded-card" />
      {CHOICES.map(({ step }) => (
        <Skeleton key={step} className="h-18 rounded-card" />
      ))}
    </>
  )
}
