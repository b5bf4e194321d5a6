import { type ComponentType, lazy, useEffect, useEffectEvent, useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { joinWarmUp, loadInTime } from '#/core/lateCode'
import { showError } from './toast'

type Loader<Props> = () => Promise<ComponentType<Props>>
/** What a dialog that stays mounted takes. */
type Openable = { open?: boolean; onOpenChange?: (open: boolean) => void }

/**
 * A dialog, or another heavy part of a screen such as a chart, whose code loads when it is first shown, or before in an idle moment.
 * Without a network a message takes its place, and the next opening loads anew.
 */
export function lazyDialog<Props extends object>(load: Loader<Props>) {
  joinWarmUp(load)
  return lazy(async () => {
    const first = loadInTime(load)
    // `lazy` remembers a failure for good. Who has waited for it is told at once, and later openings wait anew.
    const failed = [first]
    first.catch(() => setTimeout(() => failed.pop(), 1000))
    const wait = () => failed[0] ?? loadInTime(load)
    return { default: await first.catch(() => (props: Props) => <LateDialog load={load} wait={wait} shown={props} />) }
  })
}

type LateDialogProps<Props> = { load: Loader<Props>; wait: () => Promise<unknown>; shown: Props }

function LateDialog<Props extends object>({ load, wait, shown }: LateDialogProps<Props>) {
  const [Dialog, setDialog] = useState<ComponentType<Props>>()
  const { open = true, onOpenChange }: Openable = shown
  const onLoaded = useEffectEvent((dialog: ComponentType<Props>) => setDialog(() => dialog))
  const onFailure = useEffectEvent((error: unknown) => {
    showError(toFriendlyError(error), { id: 'late-code' }) // once for all charts of a page
    onOpenChange?.(false)
  })
  useEffect(() => {
    if (!open) return
    let isLeft = false
    wait().catch((error) => isLeft || onFailure(error))
    load().then(onLoaded, () => undefined) // also after the limit: on a slow network it was on its way
    return () => {
      isLeft = true
    }
  }, [open, load, wait])
  return Dialog ? <Dialog {...shown} /> : null
}
