import { Children, isValidElement, type ReactNode } from 'react'

/** What is written in it: for names that only screen readers and the browser's tab tell. */
export function textOf(content: ReactNode): string {
  const parts = Children.toArray(content).map((part) =>
    isValidElement<{ children?: ReactNode }>(part) ? textOf(part.props.children) : String(part),
  )
  return parts.join('').replace(/\s+/g, ' ').trim()
}
