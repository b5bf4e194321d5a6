import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type Application, startApplication } from '../../../tests/application.ts'

let application: Application
beforeAll(async () => {
  application = await startApplication()
})
afterAll(() => application.close())

test('a decision whose answer got lost has succeeded, also when it is sent again, one of somebody else is told', async () => {
  const { backendClient, pharmacy } = application
  const { approveTransfer, cancelTransfer, giveBackTransfer } = await import('./transferWrites')
  const [_from_branch, _to_branch] = pharmacy.branches
  for (const _branch of pharmacy.branches)
    await backendClient.rpc('asset_action', { _branch, _action: 'init', _amount: 1000, _note: null }).throwOnError()
  const send = async () => {
    const request = { _from_branch, _to_branch, _amount: 200, _note: null, _device_info: null }
    const { data } = await pharmacy.manager.client.rpc('transfer_branch_asset', request).throwOnError()
    return data.group_id
  }

  const own = await send()
  for (const _attempt of [1, 2]) expect(await approveTransfer(own)).toMatchObject({ ok: true })
  for (const _attempt of [1, 2]) expect(await giveBackTransfer(own, 'xato filial')).toMatchObject({ ok: true })

  const unanswered = await send()
  const realFetch = fetch
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const answer = await realFetch(url, init)
    if (url.includes('approve_branch_transfer')) throw new TypeError('Failed to fetch')
    return answer
  })
  expect(await approveTransfer(unanswered)).toMatchObject({ ok: true })
  vi.stubGlobal('fetch', realFetch)

  const cancelled = await send()
  await pharmacy.manager.client.rpc('cancel_branch_transfer', { _group_id: cancelled, _device_info: null }).throwOnError()
  const refused = { ok: false, error: "Transfer allaqachon ko'rib chiqilgan" }
  expect([await approveTransfer(cancelled), await cancelTransfer(cancelled)]).toEqual([refused, refused])
})

test('a corrected sum that the earlier one has overtaken on its way is not confirmed', async () => {
  const { backendClient, pharmacy } = application
  const { askForTransfer } = await import('./transferWrites')
  const [from, to] = pharmacy.branches
  for (const _branch of pharmacy.branches)
    await backendClient.rpc('asset_action', { _branch, _action: 'init', _amount: 1000, _note: null }).throwOnError()
  const realFetch = fetch
  let held: (() => Promise<Response>) | undefined
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const send = () => realFetch(url, { ...init, signal: null })
    if (!url.includes('transfer_branch_asset')) return send()
    await held?.()
    if (held) return send()
    held = send
    throw new TypeError('Failed to fetch')
  })
  const id = crypto.randomUUID()
  const entry = { from, to, amount: 51, note: '' }
  expect(await askForTransfer(entry, id, false)).toMatchObject({ ok: false })
  expect(await askForTransfer({ ...entry, amount: 52 }, id, true)).toEqual({ ok: true, done: "51 so'm", earlier: 'changed' })
  vi.stubGlobal('fetch', realFetch)
})

test('a note leaves the amount that another director has corrected, and his amount is not overwritten unseen', async () => {
  const { backendClient, pharmacy } = application
  const { correctTransfer } = await import('./transferWrites')
  const { pairTransferLogs } = await import('./transferModel')
  const [from = '', to = ''] = pharmacy.branches
  const request = { _from_branch: from, _to_branch: to, _amount: 500, _note: null, _device_info: null }
  const { group_id } = (await backendClient.rpc('transfer_branch_asset', request).throwOnError()).data as { group_id: string }
  const rows = () => backendClient.from('branch_asset_logs').select('*').eq('transfer_group_id', group_id).throwOnError()
  const [pair] = pairTransferLogs((await rows()).data)
  if (!pair) throw new Error('no transfer')

  const correct = (amount: number, note = '') => correctTransfer(pair, { from, to, amount, note })
  expect(await correct(50)).toMatchObject({ ok: true })
  expect(await correct(500, 'izoh')).toMatchObject({ ok: true })
  expect(await correct(70)).toMatchObject({ ok: false, error: expect.stringContaining("hozirgina o'zgartirilgan") })
  expect((await rows()).data).toMatchObject([50, 50].map((amount) => ({ amount, note: 'izoh' })))
})
