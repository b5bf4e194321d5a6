import { Button } from '#/core/ui/Button'
import { Spinner } from '#/core/ui/Spinner'

/** On phones it stays in reach above the bottom menu while the form is filled in. */
export function SaveBar({ isSaving }: { isSaving: boolean }) {
  return (
    <div className="sticky bottom-[calc(4rem+env(safe-area-inset-bottom))] z-10 -mx-4 border-t bg-surface px-4 py-3 md:static md:m-0 md:border-0 md:bg-transparent md:p-0">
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
