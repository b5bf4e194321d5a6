import { createServer } from 'node:net'
import { expect, it } from 'vitest'
import { openServerDatabase, waitForAnswer } from './serverDatabase.ts'

it('waits for a database that starts, and not for one that refuses the password', async () => {
  const codes = ['57P03', '28P01']
  const server = createServer((socket) => {
    socket.once('data', () => {
      const fields = `SFATAL\0C${codes.shift()}\0Mrefused\0\0`
      const length = Buffer.alloc(4)
      length.writeInt32BE(fields.length + 4)
      socket.end(Buffer.concat([Buffer.from('E'), length, Buffer.from(fields)]))
    })
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const address = server.address()
  const port = typeof address === 'object' && address?.port
  const database = openServerDatabase(`postgres://volmira:a%23b@127.0.0.1:${port}/volmira`)
  await expect(waitForAnswer(database)).rejects.toMatchObject({ code: '28P01' })
  expect(codes).toEqual([])
  await database.close()
  server.close()
})

it('says how a password is written that parts the address', () => {
  for (const password of ['a#b', '12/b', 'a?b', 'a#b@c', '100%']) {
    expect(() => openServerDatabase(`postgres://volmira:${password}@localhost/volmira`), password).toThrow('write % as %25')
  }
})
