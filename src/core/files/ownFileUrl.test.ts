import { expect, test } from 'vitest'
import { getBackendUrl } from '#/core/backend/remoteConfig'
import { ownFileUrl } from './ownFileUrl'

test.each([
  ['https://old.uz/storage/v1/object/public/avatars/a/1.jpg', '/storage/v1/object/public/avatars/a/1.jpg'],
  ['https://old.uz/storage/v1/object/sign/contracts/stamp.png?token=a.b', '/storage/v1/object/sign/contracts/stamp.png?token=a.b'],
])('%s is asked for at our own server', (stored, path) => {
  expect(ownFileUrl(stored)).toBe(getBackendUrl() + path)
})

test.each([null, '', 'https://elsewhere.uz/avatars/a.svg', 'data:image/svg+xml,<svg/>'])('%s is not shown', (stored) => {
  expect(ownFileUrl(stored)).toBeFalsy()
})
