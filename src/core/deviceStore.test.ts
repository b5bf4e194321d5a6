import { expect, test, vi } from 'vitest'

/** A start of the application after the phone has ended it: the browser had written no more than this. */
async function start(disk: Record<string, string>) {
  vi.resetModules()
  vi.stubGlobal('Storage', Object) // as in a browser
  localStorage.clear()
  Object.assign(localStorage, disk)
  const { deviceStore, recalled } = await import('./deviceStore')
  await recalled
  return deviceStore
}

const copyIsWritten = () => new Promise((resolve) => setTimeout(resolve, 50))

test('a start finds what the last run has left, also one whose database was broken', async () => {
  const disk = { session: 'ali', draft: '5' }
  const first = await start(disk)
  first.remove('draft')
  first.set('session', 'vali')
  await copyIsWritten()
  const second = await start(disk)
  expect([second.get('session'), second.get('draft')]).toEqual(['vali', null])

  const broken = vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new DOMException('broken', 'UnknownError')
  })
  const third = await start(disk)
  third.set('session', 'soli')
  await copyIsWritten()
  broken.mockRestore()
  expect((await start({ ...localStorage } as Record<string, string>)).get('session')).toBe('soli')
})
