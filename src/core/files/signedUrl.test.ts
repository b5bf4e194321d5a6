import { expect, test } from 'vitest'
import { pathInBucket } from './signedUrl'

test.each([
  ['b1/cover.jpg', 'b1/cover.jpg'],
  ['/b1/cover.jpg', 'b1/cover.jpg'],
  ['https://x.uz/storage/v1/object/public/branch-images/b1/old%20cover.jpg?v=2', 'b1/old cover.jpg'],
  ['https://elsewhere.uz/cover.jpg', 'https://elsewhere.uz/cover.jpg'],
  ['', ''],
])('the file of "%s" lies at "%s"', (stored, path) => {
  expect(pathInBucket('branch-images', stored)).toBe(path)
})
