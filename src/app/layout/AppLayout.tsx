import { Suspense, useEffect } from 'react'
import { Outlet } from 'react-router'
import { AiAssistantLauncher } from '#/assistant/AiAssistantLauncher'
import { warmUpRouteChunks } from '#/core/lateCode'
import { roleLabel, toRole } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { usePharmacyName } from '#/core/session/usePharmacyName'
import { Button } from '#/core/ui/Button'
import { measureBar } from '#/core/ui/edgeBars'
import { offerPlace } from '#/core/ui/FramePlace'
import { lazyDialog } from '#/core/ui/lazyDialog'
import { useIsMobile } from '#/core/viewport'
import { AppSidebar } from './AppSidebar'
import { AppWordmark } from './AppWordmark'
import { BackToSearchButton } from './BackToSearchButton'
import { BottomNav } from './BottomNav'
import { HeaderActionsMenu } from './HeaderActionsMenu'
import { HighlightWatcher } from './HighlightWatcher'
import { MenuDrawer } from './MenuDrawer'
import { NotificationBell } from './NotificationBell'
import { focusPage } from './PageArrival'
import { RefusedRecords } from './RefusedRecords'
import { SyncStatusIcon } from './SyncStatusIcon'
import { usePageState } from './usePageState'
import { useSearchShortcuts } from './useSearchShortcuts'
import { useWorkLeftHere } from './useWorkLeftHere'

export { startWork } from '#/app/start/startWork'

const GlobalSearchDialog = lazyDialog(async () => (await import('#/app/search/GlobalSearchDialog')).GlobalSearchDialog)

const measureHeader = measureBar('--top-bar')
const topPlace = offerPlace('top')
const bottomPlace = offerPlace('bottom')

/** The frame of every signed-in page: menu, header, the page itself, and on phones the bottom bar. */
export function AppLayout() {
  const role = toRole(useAuth().profile?.role)
  const mobile = useIsMobile()
  const pharmacyName = usePharmacyName()
  const [searchOpen, setSearchOpen] = usePageState<boolean | undefined>(undefined)
  useSearchShortcuts(searchOpen === true, setSearchOpen)
  useEffect(warmUpRouteChunks, [])
  useWorkLeftHere()

  return (
    <div className="min-h-dvh bg-page md:flex">
      {!mobile && (
        <aside className="sticky top-0 h-dvh w-64 shrink-0 border-r">
          <SkipLink />
          <AppSidebar />
        </aside>
      )}
      <div className="min-w-0 flex-1 md:flex md:min-h-dvh md:flex-col">
        <header ref={measureHeader} className="sticky top-0 z-30 bg-page px-4 pt-[calc(0.625rem+env(safe-area-inset-top))] pb-2.5">
          <div ref={topPlace} />
          <div className="flex items-center justify-between gap-2">
            {mobile ? (
              <MenuDrawer />
            ) : (
              <div className="min-w-0">
                <p className="truncate font-bold">{pharmacyName}</p>
                <p className="text-sm text-ink-3">{roleLabel(role)}</p>
              </div>
            )}
            <div className="flex min-w-0 items-center gap-1 min-[380px]:gap-2">
              <SyncStatusIcon className="shrink-0" />
              <AppWordmark />
              <AiAssistantLauncher />
              <NotificationBell />
              <HeaderActionsMenu onSearch={() => setSearchOpen(true)} />
            </div>
          </div>
        </header>
        <main
          // A page whose table needs more room is a `wide-page`. No long word of a large font makes a page wider than the phone.
          className={`mx-auto w-full max-w-[1100px] has-[>.wide-page]:max-w-[1440px] px-4 pt-1.5 *:grid-cols-1 ${
            mobile ? 'pb-[calc(2rem+var(--bottom-menu,0px)+var(--action-bar,0px)+var(--keyboard-inset,0px))]' : 'pb-10'
          }`}
        >
          <RefusedRecords />
          <Outlet />
        </main>
        {mobile ? (
          <BottomNav role={role} />
        ) : (
          <div ref={bottomPlace} className="sticky bottom-2 z-20 mx-auto mt-auto w-full max-w-md px-4" />
        )}
        <HighlightWatcher />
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

/** The first thing that the tab key meets: past the long menu, to the page. */
const SkipLink = () => (
  <Button onClick={focusPage} className="fixed top-2 left-2 z-50 not-focus:sr-only">
    Sahifaga o'tish
  </Button>
)
