import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { type RunningBackend, startBackend } from '../server.ts'
import { openEmptyData } from '../testDatabase.ts'
import { addPharmacy, type Pharmacy } from '../testPeople.ts'

let backend: RunningBackend
let own: Pharmacy
let foreign: Pharmacy

beforeAll(async () => {
  backend = await startBackend({ store: await openEmptyData() })
  own = await addPharmacy(backend)
  foreign = await addPharmacy(backend)
})
afterAll(() => backend.close())

const image = (text: string) => new Blob([text], { type: 'image/png' })

describe('storage', () => {
  it('shows a public object to everybody', async () => {
    const logos = own.director.client.storage.from('pharmacy-logos')
    const path = `${own.id}/logo 1.png`
    expect((await logos.upload(path, image('logo'), { cacheControl: '31536000' })).error).toBeNull()
    const answer = await fetch(logos.getPublicUrl(path).data.publicUrl)
    expect(await answer.text()).toBe('logo')
    expect(Object.fromEntries(answer.headers)).toMatchObject({
      'content-type': 'image/png',
      'cache-control': 'max-age=31536000',
      'access-control-allow-origin': '*',
    })
  })

  it('delivers no drawing and no page for what it is, and takes no picture that no phone can show', async () => {
    const avatars = own.employee.client.storage.from('avatars')
    const typeOf = async (type: string) => {
      const path = `${own.employee.id}/${type.length}`
      expect((await avatars.upload(path, new Blob(['<svg/>'], { type }))).error).toBeNull()
      return (await fetch(avatars.getPublicUrl(path).data.publicUrl)).headers.get('content-type')
    }
    for (const type of ['image/svg+xml', 'text/html', 'application/xml', 'multipart/x-mixed-replace; boundary=a'])
      expect(await typeOf(type)).toBe('application/octet-stream')
    for (const type of ['image/jpeg', 'audio/webm;codecs=opus', 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'])
      expect(await typeOf(type)).toBe(type)
    const countlessDots = Buffer.concat([Buffer.from('\x89PNG', 'latin1'), Buffer.alloc(30, 1)])
    expect((await avatars.upload(`${own.employee.id}/huge`, countlessDots)).error).toMatchObject({ status: 400 })
  })

  it('takes a form with its file, but none of countless fields', async () => {
    const send = (fields: number) => {
      const body = new FormData()
      for (let i = 0; i < fields; i++) body.append('cacheControl', '60')
      body.append('', image('photo'))
      const headers = { authorization: `Bearer ${own.employee.session.access_token}` }
      return fetch(`${backend.url}/storage/v1/object/avatars/${own.employee.id}/${fields}`, { method: 'POST', headers, body })
    }
    expect([(await send(5)).status, (await send(500)).status]).toEqual([200, 400])
  })

  it('shows a private object only through signed addresses, as long as they last', async () => {
    const images = own.director.client.storage.from('branch-images')
    const path = `${own.branches[0]}/old cover.png`
    await images.upload(path, image('cover'))
    expect((await fetch(images.getPublicUrl(path).data.publicUrl)).status).toBe(404)

    const colleague = own.employee.client.storage.from('branch-images')
    const { signedUrl = '' } = (await colleague.createSignedUrl(path, 600)).data ?? {}
    expect(await (await fetch(signedUrl)).text()).toBe('cover')
    expect((await fetch(signedUrl.replace('cover.png', 'door.png'))).status).toBe(404)

    const brief = (await colleague.createSignedUrls([path, 'none.png'], 1)).data
    expect(brief?.map(({ error }) => error === null)).toEqual([true, false])
    await new Promise((done) => setTimeout(done, 1100))
    expect((await fetch(brief?.[0]?.signedUrl ?? '')).status).toBe(401)
  })

  it('replaces, lists and removes objects', async () => {
    const images = own.director.client.storage.from('branch-images')
    const folder = own.branches[1]
    const path = `${folder}/a/1.png`
    await images.upload(path, image('first'))
    expect((await images.upload(path, image('second'))).error).toMatchObject({ status: 409 })
    expect((await images.upload(path, await image('third').arrayBuffer(), { upsert: true, contentType: 'image/webp' })).error).toBeNull()
    const stored = (await images.download(path)).data
    expect([await stored?.text(), stored?.type]).toEqual(['third', 'image/webp'])

    await images.upload(`${folder}/b.png`, image('b'))
    const names = async (prefix: string) => (await images.list(prefix)).data?.map(({ name, id }) => [name, id !== null])
    expect(await names(folder)).toEqual([
      ['a', false],
      ['b.png', true],
    ])
    expect((await images.remove([path])).data).toHaveLength(1)
    expect(await names(`${folder}/a`)).toEqual([])
  })

  it('keeps pharmacies and roles apart, and every path inside its bucket', async () => {
    const path = `${own.branches[0]}/secret.png`
    await own.director.client.storage.from('branch-images').upload(path, image('secret'))
    const stranger = foreign.director.client.storage.from('branch-images')
    expect((await stranger.download(path)).error).not.toBeNull()
    expect((await stranger.createSignedUrl(path, 60)).error).not.toBeNull()
    expect((await stranger.list(own.branches[0])).data).toEqual([])
    expect((await stranger.remove([path])).data).toEqual([])
    for (const upsert of [true, false]) expect((await stranger.upload(path, image('x'), { upsert })).error).not.toBeNull()
    expect((await own.employee.client.storage.from('branch-images').upload(`${own.branches[0]}/x.png`, image('x'))).error).not.toBeNull()

    for (const trick of ['..%2f..%2fdatabase%2fPG_VERSION', '%2e%2e%2fmade-from', 'a%2f%2fb']) {
      const answer = await fetch(`${backend.url}/storage/v1/object/public/app-updates/${trick}`)
      expect(answer.status, trick).toBe(400)
    }
  })
})
