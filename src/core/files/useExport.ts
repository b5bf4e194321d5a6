import { useEffect, useRef, useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { logFailure } from '#/core/backend/requests'
import { joinWarmUp } from '#/core/lateCode'
import { showError } from '#/core/ui/toast'

type Export<Input extends unknown[]> = (...input: Input) => Promise<unknown>

/**
 * For the button of an export. `load` brings its code, in an idle moment or at the first press, and must be the same function at every
 * render. A file that cannot be made says why.
 */
export function useExport<Input extends unknown[]>(load: () => Promise<Export<Input>>) {
  const [isRunning, setIsRunning] = useState(false)
  const isBusy = useRef(false)
  useEffect(() => joinWarmUp(load), [load])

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
