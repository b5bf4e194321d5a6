import { Suspense, useState } from 'react'
import { hapticTap } from '#/core/haptics'
import { useAuth } from '#/core/session/useAuth'
import { classes } from '#/core/ui/classes'
import { lazyDialog } from '#/core/ui/lazyDialog'
import { Tooltip } from '#/core/ui/Tooltip'
import { type ModuleKey, useModuleGuide } from './moduleGuides'

const ModuleGuideDialog = lazyDialog(async () => (await import('./ModuleGuideDialog')).ModuleGuideDialog)

const SIGN = 'relative inline-grid size-7 place-items-center align-[3px] font-bold text-base'

/** Explains a page to whoever asks. Without a guide for him there is no button. */
export function ModuleGuideButton({ moduleKey, className }: { moduleKey: ModuleKey; className?: string }) {
  const { guide, isLoading } = useModuleGuide(moduleKey, useAuth().profile?.role)
  const [isOpen, setIsOpen] = useState<boolean>()
  if (!guide) {
    return (
      isLoading && (
        <span aria-hidden className={classes(SIGN, 'invisible')}>
          !
        </span>
      )
    )
  }

  function open() {
    hapticTap()
    setIsOpen(true)
  }

  return (
    <>
      <Tooltip text="Qanday ishlaydi?" side="bottom" delayMs={200}>
        <button
          type="button"
          aria-label="Qanday ishlaydi?"
          onClick={open}
          className={classes(
            SIGN,
            'rounded-full border border-primary/30 bg-primary-soft text-primary after:absolute after:-inset-2',
            className,
          )}
        >
          !
        </button>
      </Tooltip>
      {isOpen !== undefined && (
        <Suspense>
          <ModuleGuideDialog guide={guide} open={isOpen} onOpenChange={setIsOpen} />
        </Suspense>
      )}
    </>
  )
}
