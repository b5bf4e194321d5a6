import { ChevronDown } from 'lucide-react'
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { classes } from './classes'

type DisclosureProps = {
  title: ReactNode
  /** At the right of the title: the sum of what is folded away. */
  end?: ReactNode
  isOpenAtFirst?: boolean
  className?: string
  children: ReactNode
}

/** A folded section. What was typed in it stays when it closes, and it opens by itself for a field that was refused. */
export function Disclosure({ title, end, isOpenAtFirst = false, className, children }: DisclosureProps) {
  const [isOpen, setIsOpen] = useState(isOpenAtFirst)
  const content = useRef<HTMLDivElement>(null)
  const hadRefusedField = useRef(false)

  useLayoutEffect(() => {
    const panel = content.current
    const hasRefusedField = Boolean(panel?.querySelector('[aria-invalid="true"]'))
    if (panel && hasRefusedField && !hadRefusedField.current) {
      panel.hidden = false // at once: the field is about to take the focus
      setIsOpen(true)
    }
    hadRefusedField.current = hasRefusedField
  })

  return (
    <section className={classes('min-w-0 rounded-field border bg-surface', className)}>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="flex min-h-13 w-full items-center gap-2.5 px-3.5 py-2 text-left font-semibold"
      >
        <span className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2.5">
          <span className="min-w-0 flex-1 basis-32 wrap-anywhere">{title}</span>
          {end && <span className="amount ml-auto">{end}</span>}
        </span>
        <ChevronDown aria-hidden className={classes('size-5 shrink-0 text-ink-3 transition-transform', isOpen && 'rotate-180')} />
      </button>
      <div ref={content} hidden={!isOpen} className="border-t p-3.5">
        {children}
      </div>
    </section>
  )
}
