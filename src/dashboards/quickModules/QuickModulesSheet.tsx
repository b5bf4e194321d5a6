import { ChevronDown, GripHorizontal, Search, X } from 'lucide-react'
import { type FocusEvent, type ReactNode, useEffect, useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { hapticSuccess, hapticTap } from '#/core/haptics'
import { DEFAULT_MODULES, useModuleSwitches } from '#/core/session/modules'
import type { Role } from '#/core/session/roles'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Input } from '#/core/ui/form/Input'
import { fitText } from './fitText'
import { QuickModuleTile } from './QuickModuleTile'
import { compareQuickModules, findModules, type QuickModule, visibleModules } from './quickModules'
import { initialSheetState, readFavorites, readUsage, type SheetState, storeFavorites, storeSheetState, storeUsage } from './storedModules'
import { stateAfterDrag, useSheetDrag } from './useSheetDrag'

const TILES_IN_HALF = 6
const fitTitle = fitText(15)

/** What the header offers and says in each state, and how high the sheet is then: never higher than what is seen of the page. */
const STATES = {
  closed: { action: 'Ochish', spoken: 'yopiq', next: 'half', height: 'h-14', turn: '' },
  half: { action: 'Hammasi', spoken: 'yarim ochiq', next: 'full', height: 'h-57', turn: '-rotate-90' },
  full: {
    action: 'Yopish',
    spoken: "to'liq ochiq",
    next: 'closed',
    height: 'h-[min(560px,calc(100dvh-var(--top-bar,0px)-var(--bottom-menu,0px)))]',
    turn: '-rotate-180',
  },
} as const

type QuickModulesSheetProps = { role: Role; className?: string }

/** Shortcuts of a home screen: a bar that opens to the six that its user needs most, and to all of them with a search. */
export function QuickModulesSheet({ role, className }: QuickModulesSheetProps) {
  const { data: switches = DEFAULT_MODULES } = useModuleSwitches()
  const [state, setState] = useState(initialSheetState)
  const [usage, setUsage] = useState(readUsage)
  const [favorites, setFavorites] = useState(readFavorites)
  const navigate = useNavigate()
  const { pathname } = useLocation()
  useEffect(() => void storeSheetState(state), [state])

  const drag = useSheetDrag((distance) => {
    const next = stateAfterDrag(state, distance)
    if (next === state) return
    hapticSuccess()
    setState(next)
  })

  const modules = visibleModules(role, switches).sort(compareQuickModules(favorites, usage))
  if (modules.length === 0) return null

  function open({ key, path }: QuickModule) {
    hapticTap()
    const next = { ...usage, [key]: { count: (usage[key]?.count ?? 0) + 1, lastUsed: Date.now() } }
    setUsage(next)
    storeUsage(next)
    navigate(path, { replace: path === pathname }) // the home itself is among them
  }

  function toggleFavorite({ key }: QuickModule) {
    hapticSuccess()
    const { [key]: wasFavorite, ...others } = favorites
    const next: typeof favorites = wasFavorite ? others : { ...others, [key]: true }
    setFavorites(next)
    storeFavorites(next)
  }

  const tiles = (shown: readonly QuickModule[]) => (
    <div className="grid grid-cols-3 gap-2">
      {shown.map((module) => (
        <QuickModuleTile
          key={module.key}
          module={module}
          onOpen={() => open(module)}
          isFavorite={favorites[module.key] === true}
          onToggleFavorite={() => toggleFavorite(module)}
        />
      ))}
    </div>
  )

  return (
    <section
      aria-label="Tezkor modullar paneli"
      className={classes(
        'card flex -scroll-mt-7 flex-col overflow-hidden p-0 duration-300 ease-out',
        drag.isDragging ? 'transition-[height]' : 'transition-[height,translate]',
        STATES[state].height,
        className,
      )}
      style={{ translate: drag.offset ? `0 ${drag.offset}px` : undefined }}
    >
      <SheetHeader
        state={state}
        drag={drag}
        onTap={() => {
          hapticTap()
          setState(STATES[state].next)
        }}
      />
      <div
        inert={state === 'closed'}
        className={classes(
          'min-h-0 flex-1 px-3 pb-3 transition-[visibility] duration-300',
          state === 'closed' && 'invisible',
          state === 'full' && 'overflow-y-auto',
        )}
      >
        {state === 'full' ? <AllModules modules={modules} tiles={tiles} /> : tiles(modules.slice(0, TILES_IN_HALF))}
      </div>
    </section>
  )
}

type SheetHeaderProps = { state: SheetState; drag: ReturnType<typeof useSheetDrag>; onTap: () => void }

/** The whole bar is one button, and can be dragged: the page does not scroll under the finger. */
function SheetHeader({ state, drag, onTap }: SheetHeaderProps) {
  const { action, spoken, turn } = STATES[state]
  return (
    <button
      type="button"
      aria-expanded={state !== 'closed'}
      onClick={(click) => !drag.wasDragged(click) && onTap()}
      {...drag.handlers}
      className="flex h-13.5 w-full shrink-0 touch-none select-none items-center gap-2 px-3.5 text-left"
    >
      <span className="sr-only">{`Tezkor modullar — ${spoken}.`}</span>
      <GripHorizontal aria-hidden className="size-5 shrink-0 text-ink-3" />
      <span ref={fitTitle} aria-hidden className="min-w-0 grow overflow-hidden whitespace-nowrap font-semibold">
        Tezkor modullar
      </span>
      <span aria-hidden className="flex shrink-0 items-center gap-1 font-semibold text-primary text-sm">
        {action}
        <ChevronDown aria-hidden className={classes('size-5 transition-transform duration-300', turn)} />
      </span>
    </button>
  )
}

/** While somebody types, the keyboard covers half of the screen: the sheet moves up to the header, so that what is found is seen. */
function useSheetOnTop() {
  const [field, setField] = useState<HTMLElement>()
  useEffect(() => {
    if (!field) return
    const moveUp = () => field.closest('section')?.scrollIntoView({ block: 'start' })
    moveUp()
    const view = window.visualViewport
    view?.addEventListener('resize', moveUp)
    return () => view?.removeEventListener('resize', moveUp)
  }, [field])
  return { onFocus: (event: FocusEvent<HTMLInputElement>) => setField(event.currentTarget), onBlur: () => setField(undefined) }
}

type AllModulesProps = { modules: readonly QuickModule[]; tiles: (modules: readonly QuickModule[]) => ReactNode }

function AllModules({ modules, tiles }: AllModulesProps) {
  const [text, setText] = useState('')
  const groups = findModules(modules, text)
  const search = useSheetOnTop()
  return (
    <div className="grid gap-3">
      <Input
        {...search}
        aria-label="Modul qidirish"
        placeholder="Modul qidirish..."
        enterKeyHint="search"
        autoComplete="off"
        value={text}
        onChange={(event) => setText(event.target.value)}
        start={<Search aria-hidden />}
        end={
          text && (
            <Button variant="link" size="icon" aria-label="Qidiruvni tozalash" className="-mr-3 text-ink-3" onClick={() => setText('')}>
              <X aria-hidden />
            </Button>
          )
        }
      />
      {groups.length === 0 && <p className="py-8 text-center text-ink-3">Hech narsa topilmadi</p>}
      {groups.map(({ category, modules: found }) => (
        <section key={category} aria-label={category}>
          <h2 className="mb-1.5 text-ink-3 text-xs uppercase">{category}</h2>
          {tiles(found)}
        </section>
      ))}
    </div>
  )
}
