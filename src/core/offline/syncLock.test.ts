import { expect, test } from 'vitest'
import { nativeKvSet } from '#/core/lifecycle/keyValueStore'
import { runWithLease } from './syncLock'

test.each([
  ['holds while its page keeps renewing it', 20_000, false],
  ['ends some time after its page died', -1, true],
  ['ends when the clock was set back', 3_600_000, true],
])('the right to send %s', async (_name, left, free) => {
  await nativeKvSet('volmira-outbox-sync', { page: 'another', until: Date.now() + left })
  expect(await runWithLease(async () => 'done')).toBe(free ? 'done' : undefined)
})
