import { useCallback, useEffect, useRef, useState } from 'react'
import { notify } from '#/core/ui/toast'
import { type AiAction, type AiStatus, callAiSettings } from './aiSettings'

/** The actions by the button that starts them. */
export type Running = AiAction['action'] | undefined

/** The state of the assistant's connection, read anew at every visit. One action runs at a time. */
export function useAiSettings() {
  const [status, setStatus] = useState<AiStatus>()
  const [running, setRunning] = useState<Running>('status')
  const isBusy = useRef(false)

  // Nothing of a request is kept here: it may hold the key.
  const run = useCallback(async (request: AiAction): Promise<AiStatus | undefined> => {
    if (isBusy.current) return undefined
    isBusy.current = true
    setRunning(request.action)
    try {
      const answer = await callAiSettings(request)
      setStatus(answer)
      return answer
    } catch (error) {
      notify.error((error as Error).message)
      return undefined
    } finally {
      isBusy.current = false
      setRunning(undefined)
    }
  }, [])

  useEffect(() => {
    void run({ action: 'status' })
  }, [run])

  return { status, running, run }
}

export type AiSettings = ReturnType<typeof useAiSettings>
