import { useEffect } from 'react'
import { useLocation, useNavigate } from 'react-router'

const attempts = 21

/** Scrolls to the row that "?highlight=" names, marks it for a moment and takes the parameter out of the address. */
export function useHighlightScroll(): void {
  const { pathname, search, state } = useLocation()
  const navigate = useNavigate()

  useEffect(() => {
    const params = new URLSearchParams(search)
    const id = params.get('highlight')
    if (!id) return
    let tried = 0
    const timer = setInterval(() => {
      const row = document.querySelector(`[data-highlight-id="${CSS.escape(id)}"]`)
      tried += 1
      if (row || tried === attempts) clearInterval(timer)
      if (!row) return
      row.scrollIntoView({ behavior: 'smooth', block: 'center' })
      row.classList.add('highlight-pulse')
      setTimeout(() => row.classList.remove('highlight-pulse'), 2400)
      params.delete('highlight')
      navigate({ pathname, search: params.toString() }, { replace: true, state })
    }, 150)
    return () => clearInterval(timer)
  }, [pathname, search, state, navigate])
}
