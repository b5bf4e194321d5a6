import { takeTurns } from './turns.ts'
import { countWrongPasswords, day } from './wrongPasswords.ts'

// Strangers are phones that the account does not know yet, and whoever registers. One person can be thousands of them.

const inLineOfAddress = takeTurns(1, 10)
const inLineOfAll = takeTurns(1)

/** For work on a password, of which the server does two at a time: strangers never take both places, and one address gets one after another. */
export const inLineOfStrangers = <T>(address: string, work: () => Promise<T>): Promise<T> =>
  inLineOfAddress(address, () => inLineOfAll('', work))

const untilTomorrow = (wrong: number) => (wrong < 100 ? 0 : day)

/** Wrong passwords for an account, by its id, from whatever address. */
export const strangersPasswords = countWrongPasswords(untilTomorrow)
/** The same for logins that nobody has, or their refusals would tell which exist. Apart, so that invented ones push no account out. */
export const inventedLogins = countWrongPasswords(untilTomorrow)
