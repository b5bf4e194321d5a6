import { backendClient } from '#/core/backend/client'
import { mergeChanges } from '#/core/backend/correctRow'
import { withTimeout } from '#/core/backend/requests'
import { fmtSom } from '#/core/numberFormat'

/** Where money for a distributor may come from, in the order of all lists. */
export const PAYMENT_SOURCES = ['branch', 'click', 'uyga', 'director'] as const
export type PaymentSource = (typeof PAYMENT_SOURCES)[number]

export type SupplierPaymentPermission = {
  enabled: boolean
  config: {
    sources: Record<PaymentSource, boolean>
    branch_scope: 'own' | 'selected' | 'all'
    /** For the scope "selected". */
    branch_ids: string[]
  }
}

export const DEFAULT_SUPPLIER_PAYMENT_PERMISSION: SupplierPaymentPermission = {
  enabled: false,
  config: { sources: { branch: false, click: false, uyga: false, director: false }, branch_scope: 'own', branch_ids: [] },
}

const PERMISSION_KEY = 'supplier_payment'

type StoredConfig = {
  sources?: Partial<Record<PaymentSource, unknown>>
  branch_scope?: SupplierPaymentPermission['config']['branch_scope']
  branch_ids?: unknown
}

/** Fills up what older rows leave out. */
export function toSupplierPaymentPermission(stored: { enabled: unknown; config: unknown }): SupplierPaymentPermission {
  const { sources, branch_scope, branch_ids }: StoredConfig = stored.config ?? {}
  return {
    enabled: Boolean(stored.enabled),
    config: {
      sources: {
        branch: Boolean(sources?.branch),
        click: Boolean(sources?.click),
        uyga: Boolean(sources?.uyga),
        director: Boolean(sources?.director),
      },
      branch_scope: branch_scope || 'own',
      branch_ids: Array.isArray(branch_ids) ? branch_ids : [],
    },
  }
}

/** Null when the user has none. Throws when it cannot be read: taken for "none", the next save would wipe the stored one. */
export async function getSupplierPaymentPermission(userId: string): Promise<SupplierPaymentPermission | null> {
  const { data } = await backendClient
    .from('user_permissions')
    .select('enabled, config')
    .eq('user_id', userId)
    .eq('permission_key', PERMISSION_KEY)
    .maybeSingle()
    .throwOnError()
  return data && toSupplierPaymentPermission(data)
}

const flatten = ({ enabled, config }: SupplierPaymentPermission) => ({ enabled, ...config })

/** `seen` is what the form has shown: another director may have taken a right away since. */
export async function saveSupplierPaymentPermission(
  userId: string,
  permission: SupplierPaymentPermission,
  seen: SupplierPaymentPermission,
  actingUserId: string | null,
): Promise<void> {
  const stored = (await withTimeout(getSupplierPaymentPermission(userId))) ?? DEFAULT_SUPPLIER_PAYMENT_PERMISSION
  const { enabled, ...config } = mergeChanges(flatten(permission), flatten(seen), flatten(stored))
  const row = { user_id: userId, permission_key: PERMISSION_KEY, enabled, config, updated_by: actingUserId }
  await withTimeout(backendClient.from('user_permissions').upsert(row, { onConflict: 'user_id,permission_key' }).throwOnError())
}

/** The latest changes of a user's permission, the newest first. */
export async function fetchPaymentPermissionAudit(userId: string) {
  const { data } = await backendClient
    .from('permission_audit_log')
    .select('id, created_at, actor_user_id, old_enabled, new_enabled, old_config, new_config')
    .eq('target_user_id', userId)
    .eq('permission_key', PERMISSION_KEY)
    .order('created_at', { ascending: false })
    .limit(20)
  return data ?? []
}
export type PaymentPermissionChange = Awaited<ReturnType<typeof fetchPaymentPermissionAudit>>[number]

export function allowedPaymentSources(permission: SupplierPaymentPermission | null | undefined, isDirector: boolean): PaymentSource[] {
  if (isDirector) return [...PAYMENT_SOURCES]
  if (!permission?.enabled) return []
  const { sources } = permission.config
  // Who may empty the second cash may also pay from the till.
  return PAYMENT_SOURCES.filter((source) => sources[source] || (source === 'branch' && sources.uyga))
}

/** Null: every branch. Money of the director needs no branch. */
export function allowedPaymentBranches(
  permission: SupplierPaymentPermission | null | undefined,
  isDirector: boolean,
  ownBranchId: string | null | undefined,
): string[] | null {
  if (isDirector) return null
  if (!permission?.enabled) return []
  const { branch_scope, branch_ids } = permission.config
  if (branch_scope === 'all') return null
  if (branch_scope === 'selected') return branch_ids
  return ownBranchId ? [ownBranchId] : []
}

/** Why the backend has refused a payment; null when it is none of the reasons known here, and its own words serve. */
export function supplierPaymentErrorMessage(error: { message?: string; details?: string | null; code?: string }): string | null {
  const text = `${error.message ?? ''} ${error.details ?? ''}`
  if (/PERMISSION_DENIED|row-level security/i.test(text) || error.code === '42501') {
    return "Sizga bu manba/filial uchun to'lov qilish huquqi berilmagan. Direktorga murojaat qiling."
  }
  if (/INSUFFICIENT_FUNDS/i.test(text)) {
    const [, available] = text.match(/mavjud:\s*(-?[\d.]+)/i) ?? []
    return `Tanlangan manbada mablag' yetarli emas${available ? ` (mavjud: ${fmtSom(available)})` : ''}.`
  }
  if (/BRANCH_REQUIRED/i.test(text)) return 'Filial tanlanishi shart.'
  if (/INVALID_SOURCE/i.test(text)) return "To'lov manbasi noto'g'ri tanlangan."
  return null
}
