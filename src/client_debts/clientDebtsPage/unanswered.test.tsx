import { renderToString } from 'react-dom/server'
import { expect, test } from 'vitest'
import { useUnanswered } from './unanswered'

type Unanswered = ReturnType<typeof useUnanswered<string>>

function Dialog({ onReady }: { onReady: (unanswered: Unanswered) => void }) {
  onReady(useUnanswered<string>())
  return null
}

test.each([
  ['in the same dialog the next entry for the client is the one that got no answer', false, '5'],
  ['behind a closed dialog it is a new one', true, undefined],
])('%s', (_, isClosed, sent) => {
  let unanswered = {} as Unanswered
  renderToString(<Dialog onReady={(ready) => (unanswered = ready)} />)
  unanswered.find('1', 'ali')
  if (isClosed) unanswered.leave() // while the photo is on its way
  unanswered.keep('1', 'ali', '5')
  expect([unanswered.find('2', 'ali')?.sent, unanswered.find('2', 'vali')?.sent, unanswered.find('1', 'ali')?.sent]).toEqual([
    sent,
    undefined,
    '5',
  ])
})
