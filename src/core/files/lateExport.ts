import { useRef, useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { logFailure } from '#/core/backend/requests'
import { joinWarmUp } from '#/core/lateCode'
import { showError } from '#/core/ui/toast'

/**
 * Makes a hook for the button of an export, whose code loads when it is first pressed, or before in an idle moment. A file that cannot
 * be made says why.
 */
export function lateExport<Input extends unknown[]>(load: () => Promise<(...input: Input) => Promise<unknown>>) {
  joinWarmUp(load)
  return function useExport() {
    const [isRunning, setIsRunning] = useState(false)
    const isBusy = useRef(false)

    async function run(...input: Input) {
      if (isBusy.current) return
      isBusy.current = true
      setIsRunning(true)
      try {
        const write = await load()
        await write(...input)
      } catch (error) {
        logFailure('export', error)
        showError(toFriendlyError(error, 'Fayl tayyorlanmadi'))
      }
      isBusy.current = false
      setIsRunning(false)
    }

    return { run, isRunning }
  }
}
