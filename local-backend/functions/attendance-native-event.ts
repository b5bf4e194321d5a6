import { textsOf } from '../gateway/fields.ts'
import type { ServerFunction } from '../gateway/functions.ts'

const numberIn = (value: unknown, least: number, most: number) =>
  typeof value === 'number' && value >= least && value <= most ? value : null

/**
 * The phone's own services report while the application sleeps. Their token speaks for one open session, without a signed-in user. An event:
 *
 *     { "type": "heartbeat", "at": "2026-03-10T12:00:00+05:00", "latitude": 41.2757, "longitude": 69.2041, "accuracy": 10, "battery": 80, "bubble": true }
 *
 * `battery` is in per cent, and `bubble` tells whether the sign over other applications is shown. The type "exit" says that the person has
 * left the area for good, at that time. What is missing is not known; any event is a sign of life.
 */
const hearDevice: ServerFunction = async ({ headers, body }, { database }) => {
  const { type, at } = textsOf(body, 'type', 'at')
  const { latitude, longitude, accuracy, battery, bubble } = (body ?? {}) as Record<string, unknown>
  const event = [
    new Date(Date.parse(at) || Date.now()),
    type === 'exit',
    numberIn(latitude, -90, 90),
    numberIn(longitude, -180, 180),
    numberIn(accuracy, 0, 1e6),
    numberIn(battery, 0, 100),
    typeof bubble === 'boolean' ? bubble : null,
  ]
  const { rows } = await database.as({ role: 'service_role' }, (tx) =>
    tx.query<{ holds: boolean }>('select app.hear_device($1, $2, $3, $4, $5, $6, $7, $8) as holds', [
      headers.get('x-device-token') ?? '',
      ...event,
    ]),
  )
  return rows[0]?.holds ? { body: { ok: true } } : { status: 401, body: { error: 'The device token does not hold' } }
}
export default hearDevice
