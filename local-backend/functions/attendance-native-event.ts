import type { ServerFunction } from '../gateway/functions.ts'

/** The phone's own services report while the application sleeps. Their token speaks for one open session, without a signed-in user. */
const hearDevice: ServerFunction = async ({ headers }, { database }) => {
  const token = headers.get('x-device-token') ?? ''
  const { rows } = await database.as({ role: 'service_role' }, (tx) =>
    tx.query<{ holds: boolean }>('select app.hear_device($1) as holds', [token]),
  )
  return rows[0]?.holds ? { body: { ok: true } } : { status: 401, body: { error: 'The device token does not hold' } }
}
export default hearDevice
