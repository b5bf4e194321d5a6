import { Button } from '#/core/ui/Button'
import { Spinner } from '#/core/ui/Spinner'
import { useKeyboardInset } from '#/core/ui/useKeyboardInset'

/** On phones it stays in reach while the form is filled in: above the bottom menu, or above the keyboard. */
export function SaveBar({ isSaving }: { isSaving: boolean }) {
  const keyboard = useKeyboardInset()
  return (
    <div
      style={keyboard ? { bottom: keyboard } : undefined}
      className="sticky bottom-[calc(4rem+env(safe-area-inset-bottom))] z-10 -mx-4 border-t bg-surface px-4 py-3 squeezed:bottom-0 md:static md:mx-0 md:mt-3 md:border-0 md:bg-transparent md:p-0"
    >
      <Button type="submit" disabled={isSaving} className="w-full">
        {isSaving ? (
          <>
            <Spinner />
            Saqlanmoqda...
          </>
        ) : (
          'Saqlash'
        )}
      </Button>
    </div>
  )
}
