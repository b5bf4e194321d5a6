import { mkdtempSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { filesIn } from './files.ts'

it('keeps nothing of a file for which the disk has no room', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'volmira-test-'))
  const files = filesIn(folder)
  symlinkSync('/dev/full', join(folder, 'photo'))
  await expect(files.write('photo', new Uint8Array(10))).rejects.toThrow()
  expect(await files.names()).toEqual([])
  rmSync(folder, { recursive: true })
})
