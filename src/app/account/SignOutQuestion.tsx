import { lazy, Suspense, useEffect, useState } from 'react'
import { scheduleIdle } from '#/core/idle'
import { askBeforeLosingRecords } from '#/core/session/signOut'
import { useAuth } from '#/core/session/useAuth'

const loadDialog = () => import('./UnsentRecordsDialog')
const UnsentRecordsDialog = lazy(() => loadDialog().then((module) => ({ default: module.UnsentRecordsDialog })))

type Question = { unsent: Promise<number>; answer: (signOut: boolean) => void }

/** Asks the user who signs out whether the records may be lost that never reached the backend. */
export function SignOutQuestion() {
  const [question, setQuestion] = useState<Question>()
  const userId = useAuth().user?.id

  useEffect(() => {
    askBeforeLosingRecords((unsent) => new Promise((answer) => setQuestion({ unsent, answer })))
  }, [])
  // The question comes up without a network above all, so it has to be on the device by then.
  useEffect(() => {
    if (userId) scheduleIdle(() => loadDialog().catch(() => {}))
  }, [userId])

  if (!question) return null
  const close = (signOut: boolean) => {
    setQuestion(undefined)
    question.answer(signOut)
  }
  return (
    <Suspense>
      <UnsentRecordsDialog unsent={question.unsent} onAnswer={close} />
    </Suspense>
  )
}
