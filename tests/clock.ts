// All tests live from noon of a Wednesday in the middle of a month on, whenever and wherever they run: none passes by the hour or the day.
// `TEST_TIME=2026-12-31T23:50 npm test` lives another moment.

const start = Date.parse(`${process.env.TEST_TIME ?? '2027-03-10T12:00'}+05:00`)
// Reckoned once for all test files of a worker: the clock of its database must not jump back. That of a database server stays as it is.
process.env.TEST_SHIFT ??= String(process.env.TEST_DATABASE_URL ? 0 : start - Date.now())
export const shift = Number(process.env.TEST_SHIFT)

/** Moves the clock of this process with its embedded database, or of the page that runs this. Done twice, it changes nothing. */
export function moveClock(shift: number): void {
  const real = Date.prototype.constructor as DateConstructor
  const now = () => real.now() + shift
  globalThis.Date = new Proxy(real, {
    construct: (date, given, self) => Reflect.construct(date, given.length > 0 ? given : [now()], self),
    get: (date, key) => (key === 'now' ? now : Reflect.get(date, key)),
  })
  Object.defineProperty(performance, 'timeOrigin', { value: now() - performance.now(), configurable: true })
}
