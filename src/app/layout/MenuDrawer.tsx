import * as Dialog from 'radix-ui/dialog'
import { useRef } from 'react'
import { useLocation } from 'react-router'
import { FingerCover } from '#/core/ui/FingerCover'
import { AppSidebar } from './AppSidebar'
import { MenuToggleButton } from './MenuToggleButton'
import { focusPage } from './PageArrival'
import { usePageState } from './usePageState'

/** The menu on phones, with the button that opens it: slides in over the page, and another page closes it. */
export function MenuDrawer() {
  const [open, setOpen] = usePageState(false)
  const { pathname } = useLocation()
  const openedOn = useRef(pathname)
  return (
    <Dialog.Root open={open} onOpenChange={setOpen}>
      <Dialog.Trigger asChild>
        <MenuToggleButton open={open} label={open ? 'Menyuni yopish' : 'Menyuni ochish'} />
      </Dialog.Trigger>
      <Dialog.Portal>
        <Dialog.Overlay className="fixed inset-0 z-40 animate-[fade-in_300ms_var(--ease-out)] bg-ink/45 backdrop-blur-[2px] data-[state=closed]:animate-[fade-out_300ms_var(--ease-out)_forwards]">
          <FingerCover />
        </Dialog.Overlay>
        <Dialog.Content
          aria-describedby={undefined}
          onOpenAutoFocus={() => {
            openedOn.current = pathname
          }}
          onCloseAutoFocus={(event) => {
            if (openedOn.current === pathname) return // the button that opened it gets the focus back
            event.preventDefault()
            focusPage()
          }}
          className="fixed inset-y-0 left-0 z-50 w-72 animate-[slide-from-left_300ms_var(--ease-out)] outline-none data-[state=closed]:animate-[slide-to-left_300ms_var(--ease-out)_forwards]"
        >
          <Dialog.Title className="sr-only">Menyu</Dialog.Title>
          <AppSidebar mobile onClose={() => setOpen(false)} />
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog.Root>
  )
}
