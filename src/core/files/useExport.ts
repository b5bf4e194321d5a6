import { useEffect, useRef, useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { logFailure } from '#/core/backend/requests'
import { joinWarmUp, loadInTime } from '#/core/lateCode'
import { showError } from '#/core/ui/toast'

type Export<Input extends unknown[], Answer> = (...input: Input) => Promise<Answer>

/**
 * For the button of an export. `load` brings its code, in an idle moment or at the first press, and must be the same function at every
 * render. A file that cannot be made says why, or `failure` when the error has no words.
 */
export function useExport<Input extends unknown[], Answer>(load: () => Promise<Export<Input, Answer>>, failure = 'Fayl tayyorlanmadi') {
  const [isRunning, setIsRunning] = useState(false)
  const isBusy = useRef(false)
  useEffect(() => joinWarmUp(load), [load])

  /** Answers what the export does; nothing when it has failed. */
  async function run(...input: Input): Promise<Answer | undefined> {
    if (isBusy.current) return
    isBusy.current = true
    setIsRunning(true)
    try {
      const write = await loadInTime(load)
      return await write(...input)
    } catch (error) {
      logFailure('export', error)
      showError(toFriendlyError(error, failure))
    } finally {
      isBusy.current = false
      setIsRunning(false)
    }
  }

  return { run, isRunning }
}
