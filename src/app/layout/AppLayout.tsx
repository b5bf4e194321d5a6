import { lazy, Suspense, useEffect, useState } from 'react'
import { Outlet, useLocation } from 'react-router'
import { AppSidebar } from '#/app/layout/AppSidebar'
import { AppWordmark } from '#/app/layout/AppWordmark'
import { BackToSearchButton } from '#/app/layout/BackToSearchButton'
import { BottomNav } from '#/app/layout/BottomNav'
import { HeaderActionsMenu } from '#/app/layout/HeaderActionsMenu'
import { MenuToggleButton } from '#/app/layout/MenuToggleButton'
import { NotificationBell } from '#/app/layout/NotificationBell'
import { SyncStatusIcon } from '#/app/layout/SyncStatusIcon'
import { useHighlightScroll } from '#/app/layout/useHighlightScroll'
import { isPathOpen, warmUpRouteChunks } from '#/app/pages'
import { isSearchOpen } from '#/app/search/searchPages'
import { getPharmacyName, useTenantRecord } from '#/core/session/pharmacy'
import { toRole } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { useIsMobile } from '#/core/viewport'

const GlobalSearchDialog = lazy(() => import('#/app/search/GlobalSearchDialog').then((module) => ({ default: module.GlobalSearchDialog })))

/** The frame of every signed-in page: menu, header, the page itself, and on phones the bottom bar. */
export function AppLayout() {
  const { profile } = useAuth()
  const role = toRole(profile?.role)
  const mobile = useIsMobile()
  const { pathname } = useLocation()
  const [drawerPath, setDrawerPath] = useState<string>()
  const [searchOpen, setSearchOpen] = useState<boolean>()
  useTenantRecord() // keeps the pharmacy's name on the device current
  useHighlightScroll()
  useSearchShortcuts(setSearchOpen)
  useEffect(warmUpRouteChunks, [])

  // The drawer belongs to the page on which it was opened: another page closes it.
  const drawerOpen = mobile && drawerPath === pathname
  const closeDrawer = () => setDrawerPath(undefined)

  return (
    <div className="min-h-dvh bg-page md:flex">
      {mobile ? (
        <Drawer open={drawerOpen} onClose={closeDrawer} />
      ) : (
        <aside className="sticky top-0 h-dvh w-64 shrink-0 border-line border-r">
          <AppSidebar mobile={false} onClose={closeDrawer} />
        </aside>
      )}
      <div className="min-w-0 flex-1" inert={drawerOpen}>
        <header className="sticky top-0 z-30 flex items-center justify-between gap-2 bg-page px-4 pt-[calc(0.625rem+env(safe-area-inset-top))] pb-2.5">
          {mobile ? (
            <MenuToggleButton
              open={drawerOpen}
              label={drawerOpen ? 'Menyuni yopish' : 'Menyuni ochish'}
              onClick={() => setDrawerPath(drawerOpen ? undefined : pathname)}
            />
          ) : (
            <div className="min-w-0">
              <p className="truncate font-bold">{getPharmacyName()}</p>
              <p className="text-[13px] text-ink-3 first-letter:uppercase">{role}</p>
            </div>
          )}
          <div className="flex items-center gap-2">
            <SyncStatusIcon />
            <AppWordmark />
            {isPathOpen('/bildirishnomalar') && <NotificationBell />}
            <HeaderActionsMenu onSearch={isSearchOpen ? () => setSearchOpen(true) : undefined} />
          </div>
        </header>
        <main
          className={`mx-auto w-full max-w-[1100px] px-4 pt-1.5 ${
            mobile ? 'pb-[calc(6.5rem+env(safe-area-inset-bottom)+var(--keyboard-inset,0px))]' : 'pb-10'
          }`}
        >
          <Outlet />
        </main>
        {mobile && <BottomNav role={role} />}
        <BackToSearchButton />
      </div>
      {searchOpen !== undefined && (
        <Suspense>
          <GlobalSearchDialog open={searchOpen} onOpenChange={setSearchOpen} />
        </Suspense>
      )}
    </div>
  )
}

function Drawer({ open, onClose }: { open: boolean; onClose: () => void }) {
  useEffect(() => {
    if (!open) return
    const closeOnEscape = (event: KeyboardEvent) => event.key === 'Escape' && onClose()
    document.documentElement.style.overflow = 'hidden'
    window.addEventListener('keydown', closeOnEscape)
    return () => {
      document.documentElement.style.overflow = ''
      window.removeEventListener('keydown', closeOnEscape)
    }
  })
  return (
    <>
      <div
        aria-hidden
        onClick={onClose}
        className={`fixed inset-0 z-40 bg-ink/45 backdrop-blur-[2px] transition-opacity duration-300 ${open ? '' : 'pointer-events-none opacity-0'}`}
      />
      <aside
        inert={!open}
        className={`fixed inset-y-0 left-0 z-50 w-72 shadow-xl transition-transform duration-300 ease-out ${open ? '' : '-translate-x-full shadow-none'}`}
      >
        <AppSidebar mobile onClose={onClose} />
      </aside>
    </>
  )
}

function useSearchShortcuts(setSearchOpen: (change: (open?: boolean) => boolean) => void) {
  useEffect(() => {
    if (!isSearchOpen) return
    const onKeyDown = (event: KeyboardEvent) => {
      if ((event.ctrlKey || event.metaKey) && event.key.toLowerCase() === 'k') {
        event.preventDefault()
        setSearchOpen((open) => !open)
      } else if (event.key === '/' && !isTyping()) {
        event.preventDefault()
        setSearchOpen(() => true)
      }
    }
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [setSearchOpen])
}

function isTyping(): boolean {
  const focused = document.activeElement
  return focused instanceof HTMLElement && (focused.isContentEditable || focused.matches('input, textarea'))
}
