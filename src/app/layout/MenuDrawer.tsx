import { Dialog } from 'radix-ui'
import { AppSidebar } from '#/app/layout/AppSidebar'

/** The menu on phones: slides in over the page, which waits until it is closed. */
export function MenuDrawer({ open, onClose }: { open: boolean; onClose: () => void }) {
  return (
    <Dialog.Root open={open} onOpenChange={onClose}>
      <Dialog.Portal>
        <Dialog.Overlay className="menu-drawer fixed inset-0 z-40 animate-fade-in bg-ink/45 backdrop-blur-[2px] data-[state=closed]:animate-fade-out" />
        <Dialog.Content aria-describedby={undefined} data-side="left" className="menu-drawer side-sheet w-72 pt-0">
          <Dialog.Title className="sr-only">Menyu</Dialog.Title>
          <AppSidebar mobile onClose={onClose} />
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog.Root>
  )
}
