import { ChevronDown, ChevronRight, LogOut, X } from 'lucide-react'
import type { MouseEvent } from 'react'
import { Link, useLocation } from 'react-router'
import { useUnreadNotificationsCount } from '#/core/query/useUnreadNotificationsCount'
import { DEFAULT_MODULES, useModuleSwitches } from '#/core/session/modules'
import { PharmacyLogo } from '#/core/session/PharmacyLogo'
import { usePharmacyLogo } from '#/core/session/pharmacyLogo'
import { roleLabel, toRole } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { usePharmacyName } from '#/core/session/usePharmacyName'
import { countMuammolar, useMuammolarSummary } from '#/sales/useMuammolarSummary'
import { groupOfPath, isActiveItem, type MenuItem, menuGroupColor, visibleMenuGroups } from './menu'
import { usePageState } from './usePageState'
import { useTappedEntry } from './useTappedEntry'

/** The menu of everything that the role may open, one group open at a time. `onClose` belongs to the drawer on phones. */
export function AppSidebar({ mobile = false, onClose }: { mobile?: boolean; onClose?: () => void }) {
  const { profile, signOut } = useAuth()
  const { pathname } = useLocation()
  const pharmacyName = usePharmacyName()
  const { data: modules = DEFAULT_MODULES } = useModuleSwitches()
  const { data: logo } = usePharmacyLogo()
  const groups = visibleMenuGroups(toRole(profile?.role), modules)
  // Until a header is tapped, the group of the page is open; null when the user closed it.
  const [openTitle = groupOfPath(groups, pathname), setOpenTitle] = usePageState<string | null | undefined>(undefined)
  const { marked, follow } = useTappedEntry()

  return (
    <div className="flex h-full flex-col bg-surface">
      <header className="flex items-center gap-3 border-b px-4 pt-[calc(1rem+env(safe-area-inset-top))] pb-4">
        <PharmacyLogo url={logo} size={44} className="rounded-xl" />
        <div className="min-w-0 flex-1">
          <p className="truncate font-bold">{pharmacyName}</p>
          <p className="text-sm text-ink-3">{roleLabel(profile?.role)}</p>
        </div>
        {mobile && (
          <button
            type="button"
            aria-label="Menyuni yopish"
            onClick={onClose}
            className="grid size-11 place-items-center rounded-full text-ink-2"
          >
            <X aria-hidden size={20} />
          </button>
        )}
      </header>

      {/* Its last entries fade out while there are more below. */}
      <nav
        aria-label="Asosiy menyu"
        className="flex-1 overflow-y-auto overscroll-contain px-2 pt-2 pb-10 [mask-image:linear-gradient(to_top,transparent,black_2.5rem)]"
      >
        {groups.map(({ title, items }) => {
          const open = title === openTitle
          const holdsPage = items.some((item) => isActiveItem(item, pathname))
          const Chevron = open ? ChevronDown : ChevronRight
          return (
            <section key={title}>
              <button
                type="button"
                aria-expanded={open}
                onClick={() => setOpenTitle(open ? null : title)}
                className={`flex h-11 w-full items-center justify-between rounded-field px-3 text-left text-xs uppercase tracking-wide ${
                  holdsPage && !open ? `font-bold ${menuGroupColor(title)}` : 'font-semibold text-ink-3'
                }`}
              >
                {title}
                <Chevron aria-hidden size={16} />
              </button>
              {open && (
                <ul className="pb-2">
                  {items.map((item) => (
                    <li key={item.path}>
                      <MenuLink
                        item={item}
                        active={isActiveItem(item, marked)}
                        color={menuGroupColor(title)}
                        onFollow={(event) => follow(event, item.path, mobile ? onClose : undefined)}
                      />
                    </li>
                  ))}
                </ul>
              )}
            </section>
          )
        })}
      </nav>

      <footer className="border-t px-2 pt-2 pb-[calc(0.5rem+env(safe-area-inset-bottom))]">
        <button
          type="button"
          onClick={signOut}
          className="flex h-12 w-full items-center gap-3 rounded-field px-3 font-semibold text-destructive hover:bg-destructive-soft"
        >
          <LogOut aria-hidden size={19} />
          Chiqish
        </button>
      </footer>
    </div>
  )
}

type MenuLinkProps = { item: MenuItem; active: boolean; color: string; onFollow: (event: MouseEvent) => void }

function MenuLink({ item, active, color, onFollow }: MenuLinkProps) {
  const Icon = item.icon
  const [emoji, words] = splitEmoji(item.label)
  return (
    <Link
      to={item.path}
      onClick={onFollow}
      aria-current={active ? 'page' : undefined}
      className={`relative flex min-h-11 items-center gap-3 rounded-field px-3 py-2 ${
        active ? 'bg-primary-soft font-semibold text-primary' : 'text-ink hover:bg-sunken active:bg-primary-soft'
      }`}
    >
      {active && <span aria-hidden className="absolute inset-y-2 left-0 w-1 rounded-full bg-primary" />}
      {!emoji && <Icon aria-hidden size={19} strokeWidth={active ? 2.3 : 1.8} className={active ? undefined : `${color} opacity-80`} />}
      <span className={emoji ? 'flex-1 -indent-7.75 pl-7.75' : 'flex-1'}>
        {emoji && <span className="inline-block w-6.75 indent-0 text-[17px] leading-none">{emoji}</span>} {words}
      </span>
      {item.path === '/bildirishnomalar' && <UnreadBadge />}
      {item.path === '/muammolar' && <ProblemsBadge />}
    </Link>
  )
}

/** The emoji of a label is its sign: it stands where other entries have theirs. */
function splitEmoji(label: string): [string | undefined, string] {
  const [first = '', ...others] = label.split(' ')
  return /^\p{Extended_Pictographic}/u.test(first) ? [first, others.join(' ')] : [undefined, label]
}

function UnreadBadge() {
  return <MenuBadge count={useUnreadNotificationsCount()} />
}

function ProblemsBadge() {
  const { profile } = useAuth()
  const { data } = useMuammolarSummary()
  const count = data ? countMuammolar(data, profile?.role) : 0
  return <MenuBadge count={count} label={`${count} ta muammo`} />
}

function MenuBadge({ count, label }: { count: number; label?: string }) {
  if (count <= 0) return null
  const text = count > 99 ? '99+' : String(count)
  return (
    <span
      role="img"
      aria-label={label ?? text}
      className="min-w-5 rounded-full bg-destructive px-1.5 text-center font-semibold text-[11px] text-white leading-5"
    >
      {text}
    </span>
  )
}
