import { ArrowLeft, Search } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { hapticTap } from '#/core/haptics'
import { hasPageBehind } from '#/core/hasPageBehind'

const SEARCH_ACTIVE_PATH_KEY = 'search:activePath'

/** On a page that was opened from the search, the way back to it. */
export function BackToSearchButton() {
  const { pathname, search, state } = useLocation()
  const navigate = useNavigate()
  const [shownOn, setShownOn] = useState<string>()

  useEffect(() => {
    const fromSearch = Boolean(state?.fromSearch) || new URLSearchParams(search).has('highlight')
    if (fromSearch) sessionStorage.setItem(SEARCH_ACTIVE_PATH_KEY, pathname)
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
        if (hasPageBehind()) navigate(-1)
        else navigate('/')
      }}
    >
      <ArrowLeft aria-hidden size={16} />
      Qidiruvga qaytish
      <Search aria-hidden size={16} />
    </button>
  )
}
