import { type ComponentType, lazy, useEffect, useEffectEvent, useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { joinWarmUp } from '#/core/lateCode'
import { showError } from './toast'

type Loader<Props> = () => Promise<ComponentType<Props>>
/** What a dialog that stays mounted takes. */
type Openable = { open?: boolean; onOpenChange?: (open: boolean) => void }

const LIMIT_MS = 30_000

/**
 * A dialog, or another heavy part of a screen such as a chart, whose code loads when it is first shown, or before in an idle moment.
 * Without a network a message takes its place, and the next opening loads anew.
 */
export function lazyDialog<Props extends object>(load: Loader<Props>) {
  joinWarmUp(load)
  // A network that neither brings nor refuses it is none.
  const loadInTime = () => withTimeout(load(), LIMIT_MS, 'code')
  let first: Promise<ComponentType<Props>> | undefined
  const loadAtOpening = () => {
    const attempt = first ?? loadInTime()
    first = undefined // its failure has been waited for, and is told at once
    return attempt
  }
  return lazy(async () => {
    first = loadInTime()
    // `lazy` remembers a failure for good.
    return { default: await first.catch(() => (props: Props) => <LateDialog load={load} loadInTime={loadAtOpening} shown={props} />) }
  })
}

type LateDialogProps<Props> = { load: Loader<Props>; loadInTime: Loader<Props>; shown: Props }

function LateDialog<Props extends object>({ load, loadInTime, shown }: LateDialogProps<Props>) {
  const [Dialog, setDialog] = useState<ComponentType<Props>>()
  const { open = true, onOpenChange }: Openable = shown
  const onLoaded = useEffectEvent((dialog: ComponentType<Props>) => setDialog(() => dialog))
  const onFailure = useEffectEvent((error: unknown) => {
    showError(toFriendlyError(error), { id: 'late-code' }) // once for all charts of a page
    onOpenChange?.(false)
  })
  useEffect(() => {
    if (!open) return
    loadInTime().catch(onFailure)
    load().then(onLoaded, () => undefined) // also after the limit: on a slow network it was on its way
  }, [open, load, loadInTime])
  return Dialog ? <Dialog {...shown} /> : null
}
