import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Application, startApplication } from '../../../tests/application.ts'

let app: Application
beforeAll(async () => {
  app = await startApplication('director')
})
afterAll(() => app.close())

test('a corrected name leaves the place and the hours that somebody else has entered since the list was read', async () => {
  const { changeBranch, toBranchEntry } = await import('./branchWrites')
  const [id] = app.pharmacy.branches
  const branch = () => app.pharmacy.director.client.from('branches')
  const nom = '"Chilonzor", (5) +50%\neski'
  const { data: seen } = await branch().update({ nom, lat: 0, lng: 0 }).eq('id', id).select().single().throwOnError()
  const place = { lat: 41.2757, lng: 69.2041 }
  await branch()
    .update({ ...place, work_start: '07:30' })
    .eq('id', id)
    .throwOnError()

  const entry = toBranchEntry(seen)
  expect(await changeBranch(seen, { ...entry, nom: 'Chilonzor 5' })).toEqual({ ok: true, nom: 'Chilonzor 5' })
  const moved = await changeBranch(seen, { ...entry, lat: '41.3', lng: '69.2' })
  expect(moved).toEqual({ ok: false, error: "Yozuv hozirgina o'zgartirilgan. Oynani yopib, qaytadan oching" })
  const { data } = await branch().select('nom, lat, lng, work_start').eq('id', id).single().throwOnError()
  expect(data).toEqual({ nom: 'Chilonzor 5', ...place, work_start: '07:30:00' })
})
