import { execFileSync } from 'node:child_process'
import { chmodSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'

it('a backup that fails leaves the good ones, and a good one replaces the oldest', () => {
  const folder = mkdtempSync(join(tmpdir(), 'volmira-backup-'))
  const [backups, files, settings, dump] = ['backups', 'files', 'settings', 'pg_dump'].map((name) => join(folder, name)) as [
    string,
    string,
    string,
    string,
  ]
  for (const path of [backups, files]) mkdirSync(path)
  const days = [1, 2, 3, 4, 5, 6, 7].map((day) => `volmira-2026-01-0${day}.dump`)
  for (const name of days) writeFileSync(join(backups, name), 'good')
  writeFileSync(settings, `DATABASE_URL='postgres://volmira:a%23b%25%C3%A9@localhost/volmira'\nFILES=${files}\n`)

  /** Plays a `pg_dump` that writes a part, and then ends so. */
  function backUp(ending: string) {
    writeFileSync(dump, `#!/bin/sh\necho "$3 $PGPASSWORD" > "\${2#--file=}"\n${ending}`)
    chmodSync(dump, 0o755)
    execFileSync('tools/backup.sh', [settings, backups], { env: { ...process.env, PATH: `${folder}:${process.env.PATH}` }, stdio: 'pipe' })
  }
  expect(() => backUp('exit 1')).toThrow()
  expect(readdirSync(backups)).toEqual(days)

  backUp('exit 0')
  const [today = '', archive] = readdirSync(backups).slice(-2)
  expect(readdirSync(backups)).toEqual([...days.slice(1), today, archive])
  expect([readFileSync(join(backups, today), 'utf8'), archive]).toEqual([
    'postgres://volmira@localhost/volmira a#b%é\n',
    today.replace('dump', 'tar.gz'),
  ])
  rmSync(folder, { recursive: true })
})
