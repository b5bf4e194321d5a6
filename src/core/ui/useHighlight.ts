import { useLocation } from 'react-router'

/** The row that the address leads to: "?highlight=" names its id. A list draws as far as it, and it carries `data-highlight-id`. */
export function useHighlight(): string | null {
  return new URLSearchParams(useLocation().search).get('highlight')
}
