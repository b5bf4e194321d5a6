import { expect, test } from 'vitest'
import { addBreadcrumb, type CrashReport, recordCrash } from './crashLog'
import { nativeKvGet } from './keyValueStore'

test('keeps the last 30 crashes, also of one moment, each with the last 40 events before it', async () => {
  for (let i = 1; i <= 41; i++) addBreadcrumb(`step ${i}`)
  await Promise.all(
    Array.from({ length: 31 }, (_, i) => recordCrash(i % 2 ? `crash ${i + 1}` : { message: `crash ${i + 1}` }, { fatal: i === 30 })),
  )
  const reports = (await nativeKvGet<CrashReport[]>('crash_buffer')) ?? []
  expect(reports).toHaveLength(30)
  expect(reports[0]?.message).toBe('crash 2')
  expect(reports.at(-1)).toMatchObject({ message: 'crash 31', fatal: true, device: { model: 'unknown' } })
  expect(reports[0]?.breadcrumbs).toHaveLength(40)
  expect(reports[0]?.breadcrumbs[0]).toMatch(/Z step 2$/)
})
