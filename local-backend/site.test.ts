import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { brotliDecompressSync } from 'node:zlib'
import { expect, it } from 'vitest'
import { siteHandler } from './site.ts'

it('serves the build of its start after a later one, and lets a browser keep it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'volmira-site-'))
  const script = 'export const name = "Volmira"\n'.repeat(100)
  mkdirSync(join(folder, 'assets'))
  writeFileSync(join(folder, 'index.html'), '<script type="module" src="/assets/index-1.js"></script>')
  writeFileSync(join(folder, 'assets/index-1.js'), script)
  const site = siteHandler(folder)
  rmSync(folder, { recursive: true })
  const get = (path: string, headers = {}) => site(new Request(`http://localhost${path}`, { headers }))

  const page = await get('/sales')
  const mark = page.headers.get('etag') ?? ''
  expect([await page.text(), page.headers.get('cache-control')]).toEqual([expect.stringContaining('index-1.js'), 'no-cache'])
  expect(page.headers.get('content-security-policy')).toContain(`frame-ancestors 'none'`)
  expect((await get('/', { 'if-none-match': mark })).status).toBe(304)
  expect((await get('/assets/index-2.js')).status).toBe(404)

  const plain = await get('/assets/index-1.js')
  expect([await plain.text(), plain.headers.get('cache-control')]).toEqual([script, expect.stringContaining('immutable')])
  const packed = await get('/assets/index-1.js', { 'accept-encoding': 'gzip, deflate, br' })
  expect(packed.headers.get('content-encoding')).toBe('br')
  expect(brotliDecompressSync(await packed.arrayBuffer()).toString()).toBe(script)
})
