import { useState } from 'react'
import { useLocation } from 'react-router'

/** A state that starts anew on every page, also when the user comes back to one. */
export function usePageState<T>(start: T): [T, (value: T) => void] {
  const { pathname } = useLocation()
  const [state, setState] = useState({ pathname, value: start })
  if (state.pathname !== pathname) setState({ pathname, value: start })
  return [state.value, (value) => setState({ pathname, value })]
}
