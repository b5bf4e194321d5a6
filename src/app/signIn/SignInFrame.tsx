import type { ReactNode, Ref } from 'react'
import { StarPattern } from '#/core/ui/StarPattern'

/** The dark blue of the screens in front of the application. Its white sheet rises from the bottom on phones, and is a card on wide screens. */
export function SignInFrame({ header, sheetRef, children }: { header: ReactNode; sheetRef?: Ref<HTMLDivElement>; children: ReactNode }) {
  return (
    <main className="relative flex min-h-dvh flex-col overflow-x-clip bg-primary-strong pt-safe text-white sm:items-center sm:justify-center sm:p-8">
      <StarPattern />
      <div aria-hidden className="absolute inset-0 bg-linear-to-b from-transparent to-[40%] to-primary-strong/85" />
      <header className="relative flex w-full grow flex-col justify-center px-7 py-8 [@media(max-height:600px)]:py-3 sm:max-w-lg sm:grow-0 sm:px-1 sm:pt-0">
        {header}
      </header>
      <div
        ref={sheetRef}
        className="relative w-full rounded-t-[26px] bg-surface px-6 pt-7 text-ink sm:max-w-lg sm:rounded-sheet sm:px-8 sm:shadow-raised"
        style={{ paddingBottom: 'max(24px, env(safe-area-inset-bottom))' }}
      >
        {children}
      </div>
    </main>
  )
}
