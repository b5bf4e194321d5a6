import type { Claims } from '../database.ts'
import type { Accounts } from './accounts.ts'
import { fieldsOf } from './fields.ts'

const userOf = (id: string) => ({ id, aud: 'authenticated', role: 'authenticated', app_metadata: {}, user_metadata: {} })

/** The client library reads the code of a refusal from `error_code`. */
const refusal = (status: number, code: string, message: string) => Response.json({ code, error_code: code, message }, { status })

/** Sessions at `/auth/v1`. Signing in and registering are server functions. */
export function authHandler(accounts: Accounts) {
  async function refresh(request: Request): Promise<Response> {
    const { refresh_token } = await fieldsOf(request)
    const next = typeof refresh_token === 'string' ? await accounts.refresh(refresh_token) : undefined
    if (!next) return refusal(400, 'refresh_token_not_found', 'Invalid Refresh Token')
    return Response.json({ ...next.session, token_type: 'bearer', user: userOf(next.accountId) })
  }

  async function changePassword(request: Request, accountId: string): Promise<Response> {
    const { password } = await fieldsOf(request)
    if (typeof password !== 'string' || password.trim() === '') return refusal(422, 'weak_password', 'The password must not be empty')
    await accounts.setPassword(accountId, password)
    return Response.json(userOf(accountId))
  }

  async function signOut(scope: string | null, accountId: string, sessionId: string): Promise<Response> {
    if (scope === 'local') await accounts.endSession(sessionId)
    else await accounts.endSessions(accountId, scope === 'others' ? sessionId : undefined)
    return new Response(null, { status: 204 })
  }

  return async (request: Request, claims: Claims): Promise<Response> => {
    const { pathname, searchParams } = new URL(request.url)
    const call = `${request.method} ${pathname.replace(/^\/auth\/v1/, '')}`
    if (call === 'GET /health') return Response.json({ name: 'auth' })
    if (call === 'POST /token' && searchParams.get('grant_type') === 'refresh_token') return refresh(request)
    if (!['GET /user', 'PUT /user', 'POST /logout'].includes(call)) return refusal(404, 'not_found', `No such call: ${call}`)

    const { sub, session_id } = claims
    if (!sub || !session_id) return refusal(401, 'no_authorization', 'This call needs a session')
    if (!(await accounts.isOpen(session_id))) return refusal(403, 'session_not_found', 'The session has ended')
    if (call === 'GET /user') return Response.json(userOf(sub))
    if (call === 'PUT /user') return changePassword(request, sub)
    return signOut(searchParams.get('scope'), sub, session_id)
  }
}
