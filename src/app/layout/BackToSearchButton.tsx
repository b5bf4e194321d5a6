import { ArrowLeft, Search } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { hapticTap } from '#/core/haptics'

const SEARCH_ACTIVE_PATH_KEY = 'search:activePath'

/** The router numbers its steps from 0. */
const currentStep = (): number => window.history.state?.idx ?? 0

/** On a page that was opened from the search, the way back to it. */
export function BackToSearchButton() {
  const { pathname, search, state } = useLocation()
  const navigate = useNavigate()
  const [shownOn, setShownOn] = useState<string>()
  /** The step of the history to which the search has led. The user may have gone further on the page. */
  const ledTo = useRef(0)

  useEffect(() => {
    const fromSearch = state?.fromSearch ?? new URLSearchParams(search).has('highlight')
    if (fromSearch) {
      sessionStorage.setItem(SEARCH_ACTIVE_PATH_KEY, pathname)
      ledTo.current = currentStep()
    }
    const stays = sessionStorage.getItem(SEARCH_ACTIVE_PATH_KEY) === pathname
    if (!stays) sessionStorage.removeItem(SEARCH_ACTIVE_PATH_KEY)
    setShownOn(stays ? pathname : undefined)
  }, [pathname, search, state])

  if (shownOn !== pathname) return null
  return (
    <button
      type="button"
      className="-translate-x-1/2 fixed bottom-[calc(1.5rem+var(--bottom-menu,0px)+var(--action-bar,0px))] left-1/2 z-30 flex h-11 items-center gap-2 whitespace-nowrap rounded-full bg-ink px-4 font-semibold text-sm text-white"
      onClick={() => {
        hapticTap()
        sessionStorage.removeItem(SEARCH_ACTIVE_PATH_KEY)
        setShownOn(undefined)
        if (ledTo.current > 0) navigate(ledTo.current - 1 - currentStep())
        else navigate('/')
      }}
    >
      <ArrowLeft aria-hidden size={16} />
      Qidiruvga qaytish
      <Search aria-hidden size={16} />
    </button>
  )
}
