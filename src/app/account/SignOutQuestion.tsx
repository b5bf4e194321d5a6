import { Suspense, useEffect, useState } from 'react'
import { askBeforeLosingRecords, type Unfinished } from '#/core/session/lossQuestion'
import { lazyDialog } from '#/core/ui/lazyDialog'

const UnfinishedDialog = lazyDialog(async () => (await import('./UnfinishedDialog')).UnfinishedDialog)

type Question = { left: Promise<Unfinished>; answer: (signOut: boolean) => void }

/** Asks the user who signs out about what would stay behind. */
export function SignOutQuestion() {
  const [question, setQuestion] = useState<Question>()
  useEffect(() => {
    askBeforeLosingRecords((left) => new Promise((answer) => setQuestion({ left, answer })))
  }, [])

  if (!question) return null
  const close = (signOut: boolean) => {
    setQuestion(undefined)
    question.answer(signOut)
  }
  return (
    <Suspense>
      <UnfinishedDialog left={question.left} onSignOut={() => close(true)} onOpenChange={close} />
    </Suspense>
  )
}
