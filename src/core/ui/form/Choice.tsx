import type { ReactNode } from 'react'

export type ChoiceProps = {
  checked: boolean
  onChange: (checked: boolean) => void
  label: ReactNode
  detail?: ReactNode
  disabled?: boolean
  className?: string
}

/** The words of a check box, radio button or switch. */
export function ChoiceText({ label, detail }: Pick<ChoiceProps, 'label' | 'detail'>) {
  return (
    <span className="min-w-0 flex-1">
      {label}
      {detail && <span className="block text-ink-3 text-sm">{detail}</span>}
    </span>
  )
}
