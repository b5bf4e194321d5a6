/*
 * Shows the ID that a registration has brought, lets the user copy it, and starts the session from
 * the tokens that came along. Those tokens are left alone until the start button is pressed, so
 * the ID stays on screen as long as the user needs it. From there the way leads into the
 * application, or to the sign-in page when the session cannot be set up.
 */
import { CircleCheck, Copy } from 'lucide-react'
import { useNavigate } from 'react-router'
import { copyText } from '#/core/clipboard'
import { hapticTap } from '#/core/haptics'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { formatPharmacyCode } from '#/core/session/logins'
import { Button } from '#/core/ui/Button'
import { notify, toast } from '#/core/ui/toast'
import type { NewPharmacy } from './registration'
import { SignInFrame } from './SignInFrame'
import { applySessionTokens } from './signIn'

/** Shows the pharmacy's new ID: without it nobody of the staff can sign in. */
export function NewPharmacyScreen({ pharmacy }: { pharmacy: NewPharmacy }) {
  const navigate = useNavigate()
  const { save: signIn, isSaving } = useSaveOnce(async ({ session }: NewPharmacy) => {
    // An empty answer means signed in. Null, for an attempt that something newer has overtaken,
    // counts as ok too, and a rejection becomes a text so that it also ends at the sign-in page.
    const error = await applySessionTokens(session).catch(() => "Sessiya yo'q")
    return { ok: !error }
  })

  async function start() {
    const result = await signIn(pharmacy)
    if (!result) return
    if (!result.ok) toast({ title: "Kirish sahifasiga o'ting", description: 'Dorixona ID, login va parol bilan kiring' })
    // Replaces the history entry, so that Back does not lead into the registration again.
    navigate(result.ok ? '/' : '/login', { replace: true })
  }

  async function copyCode() {
    hapticTap()
    try {
      // Copies the bare code, not the formatted one on screen.
      await copyText(pharmacy.code)
      notify.success('Nusxa olindi')
    } catch {
      notify.error('Nusxalash imkonsiz')
    }
  }

  return (
    <SignInFrame
      header={
        <>
          <CircleCheck aria-hidden size={56} className="text-gold" />
          <h1 className="mt-5 font-bold text-3xl tracking-tight">Dorixona ro'yxatdan o'tdi!</h1>
        </>
      }
    >
      <p className="text-ink-2">Sizning Dorixona ID raqamingiz — uni yozib qo'ying. Xodimlar ham shu raqam bilan kiradi.</p>
      <div className="mt-5 rounded-card border border-gold-line bg-gold-soft p-5 text-center">
        <p className="font-medium text-gold-ink text-sm">Dorixona ID</p>
        <p className="mt-1 font-bold text-4xl tracking-[0.12em]">{formatPharmacyCode(pharmacy.code)}</p>
      </div>
      <div className="mt-5 grid gap-2.5">
        <Button variant="quiet" onClick={copyCode}>
          <Copy aria-hidden />
          Nusxa olish
        </Button>
        <Button busy={isSaving} onClick={start}>
          Boshlash
        </Button>
      </div>
    </SignInFrame>
  )
}
