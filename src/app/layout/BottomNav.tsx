import { Link } from 'react-router'
import { hapticTap } from '#/core/haptics'
import type { Role } from '#/core/session/roles'
import { measureBar } from '#/core/ui/edgeBars'
import { offerPlace } from '#/core/ui/FramePlace'
import { fitLabels } from './fitLabels'
import { getBottomNavItems } from './menu'
import { useKeyboardOpen } from './useKeyboardOpen'
import { useTappedEntry } from './useTappedEntry'

/** With what stands above it, and without: the page's main button stays where it is when something comes there. */
const measureMenu = measureBar('--bottom-menu')
const measureRow = measureBar('--menu-row')
const bottomPlace = offerPlace('bottom')

export function BottomNav({ role }: { role: Role }) {
  const { marked, press, follow } = useTappedEntry()
  const isTyping = useKeyboardOpen()
  if (isTyping) return null
  return (
    // As high as the screen, so that what comes to stand above the menu does not move it.
    <div className="pointer-events-none fixed inset-x-0 top-0 bottom-[var(--keyboard-inset,0px)] z-30 flex flex-col justify-end squeezed:hidden">
      <div ref={measureMenu} className="invisible *:pointer-events-auto *:visible">
        <div ref={bottomPlace} className="relative bottom-(--action-bar,0px) flow-root bg-linear-to-t from-60% from-page to-transparent" />
        <div ref={measureRow} className="flow-root">
          {/* One pixel lower than the window: else a hair of the page shows below it on some screens. */}
          <nav
            ref={fitLabels}
            aria-label="Pastki menyu"
            className="-mb-px flex border-t bg-surface pt-2 pb-[calc(0.5rem+env(safe-area-inset-bottom))]"
          >
            {getBottomNavItems(role).map(({ label, path, icon: Icon }) => {
              const active = marked === path
              return (
                <Link
                  key={path}
                  to={path}
                  onPointerDown={() => press(path)}
                  onClick={(event) => {
                    hapticTap()
                    follow(event, path)
                  }}
                  aria-current={active ? 'page' : undefined}
                  className={`flex min-w-min flex-1 flex-col items-center gap-1 whitespace-nowrap px-1 text-[length:var(--label-size,11px)]/[1.25] ${active ? 'font-semibold text-primary' : 'font-medium text-ink-3'}`}
                >
                  <span
                    className={`grid h-7 w-11 place-items-center rounded-full ${active ? 'bg-primary-soft *:stroke-[2.3]' : '*:stroke-[1.9]'}`}
                  >
                    <Icon aria-hidden size={20} />
                  </span>
                  <span data-label>{label}</span>
                </Link>
              )
            })}
          </nav>
        </div>
      </div>
    </div>
  )
}
