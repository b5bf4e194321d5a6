import type { ReactNode } from 'react'
import { Amount } from './Amount'
import { measureBar } from './edgeBars'
import { useKeyboardInset } from './useKeyboardInset'

type ActionBarProps = {
  /** A line above the buttons: what is chosen, and what it comes to. */
  label?: ReactNode
  sum?: number
  /** The page's main button; a second one stands before it. A page that only reads has none. */
  children?: ReactNode
}

const measure = measureBar('--action-bar')

/** Stands at the end of a page or its form; on phones always in reach, above the bottom menu or the keyboard. */
export function ActionBar({ label, sum, children }: ActionBarProps) {
  const keyboard = useKeyboardInset()
  return (
    <div ref={measure} className="action-bar" style={keyboard ? { bottom: keyboard } : undefined}>
      {(label || sum !== undefined) && (
        <p className="flex flex-wrap items-baseline justify-between gap-x-4">
          <span className="text-ink-2 text-sm">{label}</span>
          {sum !== undefined && <Amount value={sum} unit="so'm" className="ml-auto font-bold text-lg" />}
        </p>
      )}
      {children && <div className="mt-2.5 flex gap-2.5 *:min-w-0 *:flex-1 first:mt-0">{children}</div>}
    </div>
  )
}
