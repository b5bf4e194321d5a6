import { textsOf } from '../gateway/fields.ts'
import type { ServerFunction } from '../gateway/functions.ts'

/**
 * The phone's own services report while the application sleeps. Their token speaks for one open session, without a signed-in user. An event
 * `{"type": "exit", "at": "2026-03-10T12:00:00+05:00"}` says that its person has left the area for good; any other is a sign of life.
 */
const hearDevice: ServerFunction = async ({ headers, body }, { database }) => {
  const token = headers.get('x-device-token') ?? ''
  const { type, at } = textsOf(body, 'type', 'at')
  const leftAt = type === 'exit' ? new Date(Date.parse(at) || Date.now()) : null
  const { rows } = await database.as({ role: 'service_role' }, (tx) =>
    tx.query<{ holds: boolean }>('select app.hear_device($1, $2) as holds', [token, leftAt]),
  )
  return rows[0]?.holds ? { body: { ok: true } } : { status: 401, body: { error: 'The device token does not hold' } }
}
export default hearDevice
