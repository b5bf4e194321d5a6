import { CloudOff, Sparkles, TriangleAlert, X } from 'lucide-react'
import { useEffect, useSyncExternalStore } from 'react'
import { createPortal } from 'react-dom'
import { logFailure } from '#/core/backend/requests'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { BlockingScreen } from '#/core/ui/BlockingScreen'
import { Button } from '#/core/ui/Button'
import { InFrame } from '#/core/ui/FramePlace'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { Spinner } from '#/core/ui/Spinner'
import { UpdateDialogs } from './update/UpdateDialogs'
import {
  checkForOffer,
  getOffer,
  installWhenSent,
  noteOffline,
  putOff,
  subscribeOffer,
  type UpdateOffer,
  update,
} from './update/updateOffer'
import { hasVolmiraPlugin } from './volmiraPlugin'

const check = (isWanted?: boolean) => void checkForOffer(isWanted).catch((error) => logFailure('update check', error))

/** Looks for releases, loads them over Wi-Fi and offers them to whoever is signed in. A mandatory one covers the application. */
export function AutoUpdateBanner({ userId }: { userId: string }) {
  const offer = useSyncExternalStore(subscribeOffer, getOffer)
  const canUpdate = hasVolmiraPlugin()
  useEffect(() => {
    if (!userId || !canUpdate) return
    check()
    return onLifecycle((event) => {
      if (event === 'offline') noteOffline()
      if (event === 'resume' || event === 'online') check()
    })
  }, [userId, canUpdate])

  if (!canUpdate) return null
  const { release, isMandatory, phase, isDismissed } = offer
  return (
    <>
      {release && isMandatory && createPortal(<MandatoryUpdate offer={offer} version={release.version_name} />, document.body)}
      {release && !isMandatory && phase !== 'idle' && !isDismissed && (
        <InFrame place="top">
          <UpdateBar offer={offer} version={release.version_name} />
        </InFrame>
      )}
      <UpdateDialogs offer={offer} />
    </>
  )
}

type OfferProps = { offer: UpdateOffer; version: string }

function UpdateBar({ offer, version }: OfferProps) {
  const { phase } = offer
  return (
    <div role="status" className="mb-2 flex items-center gap-2 rounded-card bg-primary-soft py-1 pr-1 pl-3 text-primary">
      <p className="flex min-w-0 flex-1 items-center gap-2 font-semibold text-sm/4.5">
        <Sparkles aria-hidden className="size-5 shrink-0" />
        {phase === 'ready' ? 'Yangilanish tayyor' : `Yangi versiya v${version} mavjud`}
      </p>
      <div className="flex shrink-0 items-center">
        <ActionControl offer={offer} isSmall />
        {phase !== 'downloading' && (
          <Button variant="link" size="icon" aria-label="Keyinroq" onClick={putOff}>
            <X aria-hidden />
          </Button>
        )}
      </div>
    </div>
  )
}

function ActionControl({ offer: { phase, percent }, isSmall = false }: { offer: UpdateOffer; isSmall?: boolean }) {
  if (phase === 'downloading') {
    return (
      <span className="flex min-h-11 items-center gap-2 px-2 font-semibold">
        <Spinner />
        {percent}%
      </span>
    )
  }
  const [label, run] = phase === 'ready' ? ["O'rnatish", installWhenSent] : ['Yangilash', update]
  return (
    <Button size={isSmall ? 'small' : 'normal'} className={isSmall ? '' : 'w-full'} onClick={() => void run()}>
      {label}
    </Button>
  )
}

/** Lies over the application and its open dialogs, but under what the operators cover it with. */
function MandatoryUpdate({ offer, version }: OfferProps) {
  const { phase, percent, isOnline } = offer
  // What is on the phone already needs no network.
  const canGoOn = isOnline || phase === 'ready'
  return (
    <BlockingScreen icon={TriangleAlert} title="Yangilanish majburiy" className="z-50">
      <p>Ushbu versiya endi qo'llab-quvvatlanmaydi. Ishni davom ettirish uchun v{version} ni o'rnating.</p>
      {!canGoOn && (
        <p role="status" className="tone-warning flex gap-2.5 rounded-field p-3 text-left text-sm">
          <CloudOff aria-hidden className="size-5 shrink-0" />
          Internet yo'q. Wi-Fi yoki mobil internetni yoqing, so'ng «Qayta tekshirish»ni bosing. Kiritilgan ma'lumotlaringiz telefonda
          saqlanib turadi.
        </p>
      )}
      {phase === 'downloading' && <ProgressBar percent={percent} className="w-full" />}
      {canGoOn && <ActionControl offer={offer} />}
      <Button variant="quiet" className="w-full" onClick={() => check(true)}>
        Qayta tekshirish
      </Button>
    </BlockingScreen>
  )
}
