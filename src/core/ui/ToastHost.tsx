import { CircleAlert, CircleCheck, Info, TriangleAlert, X } from 'lucide-react'
import { type CSSProperties, useEffect } from 'react'
import { toast as show, Toaster } from 'sonner'
import { showToastsWith } from './toast'

/** Where the messages appear. Mounted once, by the application. */
export function ToastHost() {
  // The effects of the children have run by now: the place on the screen is there.
  useEffect(() => showToastsWith(show), [])
  return (
    <Toaster
      position="top-center"
      closeButton
      expand
      containerAriaLabel="Xabarlar"
      offset={{ top: 'calc(env(safe-area-inset-top) + 16px)' }}
      mobileOffset={{ top: 'calc(env(safe-area-inset-top) + 12px)', left: 12, right: 12 }}
      style={{ '--width': '400px', fontFamily: 'inherit', pointerEvents: 'auto' } as CSSProperties}
      icons={{
        success: <CircleCheck aria-hidden className="text-[#7fd8b4]" />,
        info: <Info aria-hidden className="text-[#a9c6f5]" />,
        warning: <TriangleAlert aria-hidden className="text-[#f5c07a]" />,
        error: <CircleAlert aria-hidden className="text-[#f3a0a8]" />,
        close: <X aria-hidden className="size-4.5" />,
      }}
      toastOptions={{
        unstyled: true,
        closeButtonAriaLabel: 'Yopish',
        classNames: {
          toast: 'flex w-full flex-wrap items-start gap-x-3 rounded-card bg-ink py-3.5 pr-12 pl-4 text-white shadow-raised',
          icon: 'shrink-0 [&_svg]:size-5.5',
          content: 'min-w-0 flex-1',
          title: 'font-semibold',
          description: 'text-sm text-white/80',
          actionButton: 'min-h-11 -mb-2.5 basis-full rounded-field pl-8.5 text-left font-semibold text-[#a9c6f5]',
          closeButton: 'absolute top-0.5 right-0.5 grid size-11 place-items-center rounded-field text-white/70',
        },
      }}
    />
  )
}
