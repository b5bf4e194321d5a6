import { useEffect, useState } from 'react'
import { isUsernameAvailable, validateLogin } from '#/core/session/logins'

/** "idle": nothing was typed, or the backend gave no answer. */
export type LoginState = 'idle' | 'bad' | 'checking' | 'ok' | 'taken'

const PAUSE_MS = 400

/** Whether a new account may take the login that is being typed. */
export function useLoginState(login: string): LoginState {
  const [answer, setAnswer] = useState<{ login: string; isFree: boolean | null }>()
  const isValid = validateLogin(login) === ''

  useEffect(() => {
    if (!isValid) return
    let isCurrent = true
    const timer = setTimeout(async () => {
      const isFree = await isUsernameAvailable(login)
      if (isCurrent) setAnswer({ login, isFree })
    }, PAUSE_MS)
    return () => {
      isCurrent = false
      clearTimeout(timer)
    }
  }, [login, isValid])

  if (!login.trim()) return 'idle'
  if (!isValid) return 'bad'
  if (answer?.login !== login) return 'checking'
  if (answer.isFree === null) return 'idle'
  return answer.isFree ? 'ok' : 'taken'
}
