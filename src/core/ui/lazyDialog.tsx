import { type ComponentType, lazy, useEffect, useEffectEvent, useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { joinWarmUp, loadInTime } from '#/core/lateCode'
import { showError } from './toast'

type Loader<Props> = () => Promise<ComponentType<Props>>
/** What a dialog that stays mounted takes. */
type Openable = { open?: boolean; onOpenChange?: (open: boolean) => void }

/** Shorter than for a page: a dialog may cover it meanwhile. */
const LIMIT_MS = 30_000

/**
 * A dialog, or another heavy part of a screen such as a chart, whose code loads when it is first shown, or before in an idle moment.
 * Without a network a message takes its place, and the next opening loads anew.
 */
export function lazyDialog<Props extends object>(load: Loader<Props>) {
  joinWarmUp(load)
  return lazy(async () => {
    const first = loadInTime(load, LIMIT_MS)
    // `lazy` remembers a failure for good. Who has waited for it is told at once, and only later openings wait anew.
    const failed = [first]
    const wait = () => failed.pop() ?? loadInTime(load, LIMIT_MS)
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
    wait().catch(onFailure)
    load().then(onLoaded, () => undefined) // also after the limit: on a slow network it was on its way
  }, [open, load, wait])
  return Dialog ? <Dialog {...shown} /> : null
}
