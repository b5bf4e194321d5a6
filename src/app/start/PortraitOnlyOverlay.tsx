import { Smartphone } from 'lucide-react'
import { useEffect, useState, useSyncExternalStore } from 'react'
import { getDeviceInfo } from '#/core/lifecycle/deviceInfo'
import { applyOrientationLock } from '#/core/lifecycle/orientation'

// A computer whose page is much enlarged has as few pixels as a phone, but a mouse.
const LYING_PHONE =
  '(pointer: coarse) and (orientation: landscape) and (max-device-width: 926px), (pointer: coarse) and (orientation: landscape) and (max-height: 500px)'

/** An open keyboard can leave an upright phone a window that is wider than high. */
const isPhoneLying = () => window.matchMedia(LYING_PHONE).matches && !window.screen.orientation?.type.startsWith('portrait')

function subscribe(onChange: () => void) {
  const media = window.matchMedia(LYING_PHONE)
  media.addEventListener('change', onChange)
  window.addEventListener('orientationchange', onChange)
  window.addEventListener('resize', onChange)
  return () => {
    media.removeEventListener('change', onChange)
    window.removeEventListener('orientationchange', onChange)
    window.removeEventListener('resize', onChange)
  }
}

/** Asks to turn a phone upright again, where its shell or browser could not be locked to portrait. */
export function PortraitOnlyOverlay() {
  const [isTablet, setIsTablet] = useState<boolean>()
  const lying = useSyncExternalStore(subscribe, isPhoneLying)

  useEffect(() => {
    getDeviceInfo().then((device) => {
      setIsTablet(device.isTablet)
      applyOrientationLock(device.isTablet)
    })
  }, [])

  if (isTablet !== false || !lying) return null
  return (
    <div
      role="alertdialog"
      aria-modal="true"
      aria-labelledby="portrait-title"
      className="fixed inset-0 z-[10000] grid touch-none place-items-center bg-primary-strong px-8 text-center text-white"
    >
      <div>
        <div className="mx-auto grid size-16 animate-pulse place-items-center rounded-2xl bg-white/15">
          <Smartphone aria-hidden size={32} />
        </div>
        <h2 id="portrait-title" className="mt-5 font-bold text-xl">
          Iltimos, telefonni tik holatga aylantiring
        </h2>
        <p className="mt-2 opacity-80">Volmira faqat Portrait (tik) rejimda ishlaydi.</p>
      </div>
    </div>
  )
}
