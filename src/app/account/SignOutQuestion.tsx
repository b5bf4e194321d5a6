import { Suspense, useEffect, useState } from 'react'
import { askBeforeLosingRecords } from '#/core/session/signOut'
import { lazyDialog } from '#/core/ui/lazyDialog'

const UnsentRecordsDialog = lazyDialog(async () => (await import('./UnsentRecordsDialog')).UnsentRecordsDialog)

type Question = { unsent: Promise<number>; answer: (signOut: boolean) => void }

/** Asks the user who signs out whether the records may be lost that never reached the backend. */
export function SignOutQuestion() {
  const [question, setQuestion] = useState<Question>()
  useEffect(() => {
    askBeforeLosingRecords((unsent) => new Promise((answer) => setQuestion({ unsent, answer })))
  }, [])

  if (!question) return null
  const close = (signOut: boolean) => {
    setQuestion(undefined)
    question.answer(signOut)
  }
  return (
    <Suspense>
      <UnsentRecordsDialog unsent={question.unsent} onSignOut={() => close(true)} onOpenChange={close} />
    </Suspense>
  )
}
