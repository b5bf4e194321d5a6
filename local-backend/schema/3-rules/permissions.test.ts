import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPharmacy } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>

beforeAll(async () => {
  test = await openPharmacy()
})
afterAll(() => test.close())

it('tells from which sources and branches a person may pay distributors', async () => {
  const { id: own, manager } = await test.newBranch()
  const { id: other } = await test.newBranch()
  const { id: foreign } = await test.newPharmacy().then(async ({ newBranch }) => ({ id: await newBranch() }))

  const permit = (enabled: boolean, config: object) =>
    test.ask(
      test.director,
      `insert into user_permissions (user_id, permission_key, enabled, config, updated_by) values ($1, 'supplier_payment', $2, $3, auth.uid())
       on conflict (user_id, permission_key) do update set enabled = excluded.enabled, config = excluded.config`,
      [manager.id, enabled, JSON.stringify(config)],
    )
  /** What he may pay from: sources of the own branch, of another one, of another pharmacy's, and without a branch. */
  async function allowed(person = manager) {
    const sql = `select array(select s from unnest('{branch,click,uyga,director}'::text[]) s where app.may_pay(s, $1)) as sources`
    const answers = []
    for (const branch of [own, other, foreign, null])
      answers.push((await test.ask<{ sources: string[] }>(person, sql, [branch]))[0]?.sources)
    return answers
  }

  const all = ['branch', 'click', 'uyga', 'director']
  expect(await allowed()).toEqual([[], [], [], []])
  expect(await allowed(test.director)).toEqual([all, all, all, all])

  const sources = { branch: false, click: false, uyga: true, director: true }
  const [till, noBranch] = [['branch', 'uyga', 'director'], ['director']]
  await permit(true, { sources, branch_scope: 'own', branch_ids: [other] })
  expect(await allowed()).toEqual([till, noBranch, noBranch, noBranch])
  await permit(true, { sources, branch_scope: 'selected', branch_ids: [other, foreign] })
  expect(await allowed()).toEqual([noBranch, till, noBranch, noBranch])
  await permit(true, { sources, branch_scope: 'all', branch_ids: [] })
  expect(await allowed()).toEqual([till, till, noBranch, noBranch])
  await permit(false, { sources, branch_scope: 'all', branch_ids: [] })
  await permit(false, { sources, branch_scope: 'all', branch_ids: [] })
  expect(await allowed()).toEqual([[], [], [], []])

  const log = `select old_enabled, new_enabled, new_config ->> 'branch_scope' as scope, actor_user_id from permission_audit_log
    where target_user_id = $1 order by created_at`
  expect(await test.ask(test.director, log, [manager.id])).toEqual(
    [
      { old_enabled: null, new_enabled: true, scope: 'own' },
      { old_enabled: true, new_enabled: true, scope: 'selected' },
      { old_enabled: true, new_enabled: true, scope: 'all' },
      { old_enabled: true, new_enabled: false, scope: 'all' },
    ].map((row) => ({ ...row, actor_user_id: test.director.id })),
  )
})
