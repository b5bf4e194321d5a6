import type { ReactNode } from 'react'

type ProblemButtonProps = { title: string; detail?: string; amount: string; end?: ReactNode; onClick: () => void }

/** A row that leads to where its problem is settled. */
export function ProblemButton({ title, detail, amount, end, onClick }: ProblemButtonProps) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="flex min-h-10 w-full flex-wrap items-center gap-x-3 gap-y-1 text-left after:absolute after:inset-0"
    >
      <span className="min-w-0 grow basis-36">
        <span className="block font-semibold wrap-anywhere">{title}</span>
        {detail && <span className="block text-ink-3 text-sm wrap-anywhere">{detail}</span>}
      </span>
      <span className="ml-auto flex items-center gap-2">
        <span className="amount font-bold text-destructive">{amount}</span>
        {end}
      </span>
    </button>
  )
}
