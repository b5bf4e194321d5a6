import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import type { Claims, Owner } from '../database.ts'
import { publicKey } from '../publicKey.ts'
import { GatewayError } from './errors.ts'

export type Payload = { exp: number; [field: string]: unknown }

/** Signs what the gateway gives out and later believes: access tokens and the addresses of private files. */
export type Tokens = {
  sign(fields: object, seconds: number): string
  /** The signed fields; throws when the token is broken or has expired. */
  read(token: string): Payload
}

export const refusal = (message: string) => new GatewayError(401, 'PGRST301', message)
const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url')
const header = encode({ alg: 'HS256', typ: 'JWT' })

export const inSeconds = (seconds: number) => Math.floor(Date.now() / 1000) + seconds

export function createTokens(key: string): Tokens {
  const signatureOf = (text: string) => createHmac('sha256', key).update(text).digest()
  return {
    sign(fields, seconds) {
      const text = `${header}.${encode({ ...fields, exp: inSeconds(seconds) })}`
      return `${text}.${signatureOf(text).toString('base64url')}`
    },
    read(token) {
      const end = token.lastIndexOf('.')
      const text = token.slice(0, end)
      const expected = signatureOf(text)
      const signature = Buffer.from(token.slice(end + 1), 'base64url')
      if (signature.length !== expected.length || !timingSafeEqual(signature, expected)) throw refusal('Invalid token')
      const payload: Payload = JSON.parse(Buffer.from(text.slice(text.indexOf('.') + 1), 'base64url').toString())
      if (payload.exp <= inSeconds(0)) throw refusal('Token expired')
      return payload
    },
  }
}

/** The signing key of this database, drawn at its first start. */
export async function signingKey(owner: Owner): Promise<string> {
  await owner.query(`insert into gateway.settings values ('signing_key', $1) on conflict do nothing`, [randomBytes(32).toString('base64')])
  const { rows } = await owner.query<{ value: string }>(`select value from gateway.settings where key = 'signing_key'`)
  return rows[0]?.value ?? ''
}

export type Caller = Claims & { exp?: number; pharmacy?: string }

/** Who a bearer speaks for by its own words. Without one, or with the public key, nobody is signed in. */
export function callerOf(tokens: Tokens, bearer: string | undefined | null): Caller {
  if (!bearer || bearer === publicKey) return { role: 'anon' }
  const { role, sub, session_id, exp, pharmacy } = tokens.read(bearer)
  if (role !== 'authenticated' || typeof sub !== 'string' || typeof session_id !== 'string') throw refusal('Invalid token')
  return { role, sub, session_id, exp, pharmacy: typeof pharmacy === 'string' ? pharmacy : undefined }
}
