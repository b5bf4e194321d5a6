import type { ReactNode } from 'react'

/** The whole row can be pressed, and it is one button to a screen reader. */
export function RowName({ onOpen, children }: { onOpen?: () => void; children: ReactNode }) {
  if (!onOpen) return <p className="font-semibold wrap-anywhere">{children}</p>
  return (
    <button type="button" onClick={onOpen} className="text-left font-semibold wrap-anywhere after:absolute after:inset-0">
      {children}
    </button>
  )
}
