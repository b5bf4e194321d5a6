import * as Primitive from 'radix-ui/tabs'
import { type ReactNode, useEffect, useRef } from 'react'
import { classes } from './classes'

export type Tab<Value extends string> = { value: Value; label: ReactNode; count?: number }

type TabsProps<Value extends string> = {
  value: Value
  onChange: (value: Value) => void
  tabs: readonly Tab<Value>[]
  /** What the tabs choose between, for screen readers. */
  label?: string
  className?: string
  /** One `TabPanel` for each tab. */
  children?: ReactNode
}

export function Tabs<Value extends string>({ value, onChange, tabs, label, className, children }: TabsProps<Value>) {
  const list = useRef<HTMLDivElement>(null)
  // The chosen tab comes to the middle, so that its neighbours can be seen.
  useEffect(() => {
    const tab = list.current?.querySelector<HTMLElement>(`[data-value="${value}"]`)
    if (list.current && tab) list.current.scrollLeft = tab.offsetLeft - (list.current.clientWidth - tab.offsetWidth) / 2
  }, [value])

  return (
    <Primitive.Root value={value} onValueChange={(next) => onChange(next as Value)} className={classes('min-w-0', className)}>
      <Primitive.List
        ref={list}
        aria-label={label}
        className="scroll-strip flex gap-1 rounded-card p-1 [--ground:var(--color-sunken)] [scrollbar-width:none]"
      >
        {tabs.map((tab) => (
          <Primitive.Trigger
            key={tab.value}
            value={tab.value}
            data-value={tab.value}
            // Without panels the tabs change what stands elsewhere, and would point to nothing.
            {...(!children && { 'aria-controls': undefined })}
            className="flex h-11 flex-auto items-center justify-center gap-1.5 whitespace-nowrap rounded-field px-3 font-semibold text-ink-2 text-sm transition-colors -outline-offset-2 data-[state=active]:bg-surface data-[state=active]:text-primary data-[state=active]:shadow-xs"
          >
            {tab.label}
            {tab.count !== undefined && <span className="min-w-5 rounded-full bg-ink/8 px-1.5 text-center text-xs/5">{tab.count}</span>}
          </Primitive.Trigger>
        ))}
      </Primitive.List>
      {children}
    </Primitive.Root>
  )
}

/** Its content exists only while the tab is shown. */
export function TabPanel({ value, className, children }: { value: string; className?: string; children: ReactNode }) {
  return (
    <Primitive.Content value={value} className={classes('pt-3', className)}>
      {children}
    </Primitive.Content>
  )
}
