import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import type { Owner } from '../database.ts'
import { type Caller, callerOf, inSeconds, refusal, type Tokens } from './tokens.ts'
import { takeTurns } from './turns.ts'

export type Session = { access_token: string; refresh_token: string; expires_in: number; expires_at: number }

export type Accounts = {
  /** Makes an account and returns its id. */
  create(password: string): Promise<string>
  /** Takes as long for nobody's account, so that the time of a refusal does not tell which logins exist. */
  checkPassword(accountId: string | undefined, password: string): Promise<boolean>
  setPassword(accountId: string, password: string): Promise<void>
  openSession(accountId: string): Promise<Session>
  /** The next tokens of a session for its refresh token; nothing when the token is used up or its session has ended. */
  refresh(refreshToken: string): Promise<{ accountId: string; session: Session } | undefined>
  isOpen(sessionId: string): Promise<boolean>
  /** Who a bearer speaks for. A session that was ended is refused, although its access token has not run out. */
  identify(bearer: string | undefined | null): Promise<Caller>
  endSession(sessionId: string): Promise<void>
  endSessions(accountId: string, exceptSessionId?: string): Promise<void>
  remove(accountId: string): Promise<void>
}

const scryptNow = promisify<string, Buffer, number, Buffer>(scrypt)
const twoAtOnce = takeTurns(2)
/** Takes one of the four threads that also read files and compress answers. */
const derive = (password: string, salt: Buffer, size: number) => twoAtOnce('', () => scryptNow(password, salt, size))
const digest = (token: string) => createHash('sha256').update(token).digest('hex')

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16)
  const hash = await derive(password, salt, 32)
  return `${salt.toString('hex')}:${hash.toString('hex')}`
}

async function matches(password: string, stored: string): Promise<boolean> {
  const [salt = '', hash = ''] = stored.split(':')
  return timingSafeEqual(await derive(password, Buffer.from(salt, 'hex'), 32), Buffer.from(hash, 'hex'))
}

const nobodysHash = `00:${'00'.repeat(32)}`

/**
 * A used refresh token gets new ones again until the phone has used one of those: the answer may have been lost on its way, or with an
 * application that ended before it was written down. Pages that renew their session at the same moment have so long for it in any case.
 */
const repeatSeconds = 10

export function createAccounts(owner: Owner, tokens: Tokens, tokenSeconds = 3600): Accounts {
  async function tokensFor(accountId: string, sessionId: string): Promise<Session> {
    const refresh_token = randomBytes(24).toString('base64url')
    const { rows } = await owner.query<{ pharmacy: string | null }>(
      `insert into auth.refresh_tokens (token_hash, session_id) values ($1, $2)
       returning (select pharmacy_id from profiles where user_id = $3) as pharmacy`,
      [digest(refresh_token), sessionId, accountId],
    )
    const claims = { sub: accountId, role: 'authenticated', aud: 'authenticated', session_id: sessionId, ...rows[0] }
    return {
      access_token: tokens.sign(claims, tokenSeconds),
      refresh_token,
      expires_in: tokenSeconds,
      expires_at: inSeconds(tokenSeconds),
    }
  }

  async function isOpen(sessionId: string): Promise<boolean> {
    const { rows } = await owner.query('select from auth.sessions where id = $1', [sessionId])
    return rows.length > 0
  }

  return {
    isOpen,

    async identify(bearer) {
      const caller = callerOf(tokens, bearer)
      if (caller.session_id && !(await isOpen(caller.session_id))) throw refusal('The session has ended')
      return caller
    },

    async create(password) {
      const { rows } = await owner.query<{ id: string }>('insert into auth.accounts (password_hash) values ($1) returning id', [
        await hashPassword(password),
      ])
      if (!rows[0]) throw new Error('The account was not stored')
      return rows[0].id
    },

    async checkPassword(accountId, password) {
      const { rows } = await owner.query<{ password_hash: string }>('select password_hash from auth.accounts where id = $1', [accountId])
      const isRight = await matches(password, rows[0]?.password_hash ?? nobodysHash)
      return rows.length > 0 && isRight
    },

    async setPassword(accountId, password) {
      await owner.query('update auth.accounts set password_hash = $2 where id = $1', [accountId, await hashPassword(password)])
    },

    async openSession(accountId) {
      const { rows } = await owner.query<{ id: string }>('insert into auth.sessions (account_id) values ($1) returning id', [accountId])
      if (!rows[0]) throw new Error('The session was not stored')
      return tokensFor(accountId, rows[0].id)
    },

    async refresh(refreshToken) {
      const { rows } = await owner.query<{ id: string; account_id: string }>(
        `update auth.refresh_tokens t set used_at = coalesce(used_at, clock_timestamp())
         from auth.sessions s where s.id = t.session_id and token_hash = $1 and (
           used_at is null or used_at > clock_timestamp() - make_interval(secs => $2)
           or not exists (select from auth.refresh_tokens later where later.session_id = s.id and later.used_at > t.used_at)
         ) returning s.id, s.account_id`,
        [digest(refreshToken), repeatSeconds],
      )
      const session = rows[0]
      if (!session) return undefined
      // The phone goes on with this one. All others that were there are behind it, got lost on their way, or are in foreign hands.
      await owner.query(
        `delete from auth.refresh_tokens other using auth.refresh_tokens t
         where t.token_hash = $1 and other.session_id = t.session_id and other.token_hash <> $1 and other.created_at < t.used_at
         and coalesce(other.used_at, other.created_at) < clock_timestamp() - make_interval(secs => $2)`,
        [digest(refreshToken), repeatSeconds],
      )
      return { accountId: session.account_id, session: await tokensFor(session.account_id, session.id) }
    },

    async endSession(sessionId) {
      await owner.query('delete from auth.sessions where id = $1', [sessionId])
    },

    async endSessions(accountId, exceptSessionId) {
      await owner.query('delete from auth.sessions where account_id = $1 and id is distinct from $2', [accountId, exceptSessionId ?? null])
    },

    async remove(accountId) {
      await owner.query('delete from auth.accounts where id = $1', [accountId])
    },
  }
}
