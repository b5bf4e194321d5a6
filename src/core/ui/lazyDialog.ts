import { type ComponentType, lazy } from 'react'
import { joinWarmUp } from '#/core/lateCode'

/** A dialog, or another heavy part of a screen such as a chart, whose code loads when it is first shown, or before in an idle moment. */
export function lazyDialog<Props>(load: () => Promise<ComponentType<Props>>) {
  const loader = async () => ({ default: await load() })
  joinWarmUp(loader)
  return lazy(loader)
}
