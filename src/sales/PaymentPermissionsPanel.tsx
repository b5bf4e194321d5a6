import { useQuery, useQueryClient } from '@tanstack/react-query'
import { type ReactNode, useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { formatDateTime } from '#/core/days'
import { type BranchLite, type NamesById, useBranches, useBranchNames } from '#/core/query/referenceData'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Checkbox } from '#/core/ui/form/Checkbox'
import { RadioGroup } from '#/core/ui/form/RadioGroup'
import { Switch } from '#/core/ui/form/Switch'
import { Loaded } from '#/core/ui/Loaded'
import { notify } from '#/core/ui/toast'
import {
  DEFAULT_SUPPLIER_PAYMENT_PERMISSION,
  fetchPaymentPermissionAudit,
  getSupplierPaymentPermission,
  PAYMENT_SOURCES,
  type PaymentPermissionChange,
  type PaymentSource,
  type SupplierPaymentPermission,
  saveSupplierPaymentPermission,
  toSupplierPaymentPermission,
} from './paymentPermissions'

const SOURCES: Record<PaymentSource, { emoji: string; title: string; hint: string }> = {
  branch: { emoji: '🏦', title: 'Filial kassasi', hint: "Filial kassasidagi mavjud mablag'dan foydalanish" },
  click: { emoji: '💳', title: "Click mablag'i", hint: "Tanlangan filial uchun yig'ilgan Click mablag'idan foydalanish" },
  uyga: { emoji: '🏠', title: 'Ikkinchi kassa', hint: "Tanlangan filial uchun yig'ilgan Ikkinchi kassadan foydalanish" },
  director: { emoji: '👑', title: "Direktor mablag'i", hint: "Direktor tomonidan ajratilgan mablag'dan foydalanish" },
}

const SCOPES = [
  { value: 'own', label: "Faqat o'z filiali", detail: 'Biriktirilgan filial uchun' },
  { value: 'selected', label: 'Tanlangan filiallar', detail: 'Quyidan belgilang' },
  { value: 'all', label: 'Barcha filiallar', detail: 'Cheklovsiz' },
] as const

type PaymentPermissionsPanelProps = { user: { user_id: string }; onChanged?: () => void }

/** The director decides from which money and for which branches a user may pay distributors. */
export function PaymentPermissionsPanel({ user, onChanged }: PaymentPermissionsPanelProps) {
  const userId = user.user_id
  const branches = useBranches()
  // Never one from before: saving it would take back what another director has changed since.
  const permission = useQuery({
    queryKey: ['payment-permission', userId],
    queryFn: () => getSupplierPaymentPermission(userId),
    gcTime: 0,
  })
  const history = useQuery({
    queryKey: ['payment-permission-history', userId],
    queryFn: () => fetchPaymentPermissionAudit(userId),
    gcTime: 0,
  })
  return (
    <Loaded query={permission}>
      {(stored) => (
        <Loaded query={branches} failedTitle="Filiallar yuklanmadi">
          {(known) => (
            <div className="grid gap-3">
              <PermissionForm
                key={userId}
                userId={userId}
                stored={stored ?? DEFAULT_SUPPLIER_PAYMENT_PERMISSION}
                branches={known}
                onChanged={onChanged}
              />
              <History changes={history.data ?? []} />
            </div>
          )}
        </Loaded>
      )}
    </Loaded>
  )
}

type PermissionFormProps = { userId: string; stored: SupplierPaymentPermission; branches: readonly BranchLite[]; onChanged?: () => void }

function PermissionForm({ userId, stored, branches, onChanged }: PermissionFormProps) {
  const { user } = useAuth()
  const client = useQueryClient()
  const [seen, setSeen] = useState(stored)
  const [{ enabled, config }, setPermission] = useState(stored)
  const { save, isSaving } = useSaveOnce(async (permission: SupplierPaymentPermission) => {
    try {
      await saveSupplierPaymentPermission(userId, permission, seen, user?.id ?? null)
      setSeen(permission)
      return { ok: true }
    } catch (error) {
      notify.error(toFriendlyError(error, 'Saqlashda xatolik'))
      return { ok: false }
    }
  })
  const changeConfig = (change: Partial<SupplierPaymentPermission['config']>) =>
    setPermission({ enabled, config: { ...config, ...change } })

  async function submit() {
    const mistake = findMistake({ enabled, config })
    if (mistake) return notify.error(mistake)
    const result = await save({ enabled, config })
    if (!result?.ok) return
    notify.success("To'lov huquqlari muvaffaqiyatli yangilandi")
    void client.invalidateQueries({ queryKey: ['payment-permission-history', userId] })
    onChanged?.()
  }

  return (
    <>
      <Card>
        <Switch
          checked={enabled}
          onChange={(checked) => setPermission({ enabled: checked, config })}
          label={<span className="font-semibold">💰 Distribyutorga to'lov qilish</span>}
          detail={enabled ? "Faol — quyidagi manbalar va filiallar bo'yicha" : "O'chirilgan — to'lov qila olmaydi"}
        />
      </Card>
      <Section title="To'lov manbalari">
        {PAYMENT_SOURCES.map((source) => (
          <Switch
            key={source}
            checked={config.sources[source]}
            onChange={(checked) => changeConfig({ sources: { ...config.sources, [source]: checked } })}
            label={`${SOURCES[source].emoji} ${SOURCES[source].title}`}
            detail={SOURCES[source].hint}
            disabled={!enabled}
            className={classes('rounded-field px-3', config.sources[source] && 'bg-primary-soft')}
          />
        ))}
      </Section>
      <Card>
        <RadioGroup
          label="Qaysi filiallar uchun?"
          value={config.branch_scope}
          onChange={(branch_scope) => changeConfig({ branch_scope })}
          options={SCOPES}
          disabled={!enabled}
        />
        {config.branch_scope === 'selected' && (
          <div className="mt-2 grid grid-cols-2 gap-x-3 border-t pt-2">
            {branches.map(({ id, nom }) => (
              <Checkbox
                key={id}
                checked={config.branch_ids.includes(id)}
                onChange={(checked) =>
                  changeConfig({ branch_ids: checked ? [...config.branch_ids, id] : config.branch_ids.filter((other) => other !== id) })
                }
                label={nom}
                disabled={!enabled}
              />
            ))}
          </div>
        )}
      </Card>
      <Button busy={isSaving} onClick={() => void submit()}>
        Saqlash
      </Button>
    </>
  )
}

/** A permission that is switched off may hold anything. */
function findMistake({ enabled, config }: SupplierPaymentPermission): string {
  if (enabled && !PAYMENT_SOURCES.some((source) => config.sources[source])) return "Kamida bitta to'lov manbasi yoqilishi kerak"
  if (enabled && config.branch_scope === 'selected' && config.branch_ids.length === 0) return 'Kamida bitta filial belgilanishi kerak'
  return ''
}

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Card className="grid gap-1">
      <h3 className="label mb-1">{title}</h3>
      {children}
    </Card>
  )
}

function describeBranches({ branch_scope, branch_ids }: SupplierPaymentPermission['config'], names: NamesById): string {
  if (branch_scope === 'all') return 'Barchasi'
  if (branch_scope === 'own') return "O'z filiali"
  return branch_ids.map((id) => names.get(id) ?? id).join(', ') || '—'
}

function History({ changes }: { changes: readonly PaymentPermissionChange[] }) {
  const names = useBranchNames()
  if (changes.length === 0) return null
  return (
    <Section title="O'zgarishlar tarixi">
      {changes.map((change) => {
        const { enabled, config } = toSupplierPaymentPermission({ enabled: change.new_enabled, config: change.new_config })
        const sources = PAYMENT_SOURCES.filter((source) => config.sources[source])
        return (
          <div key={change.id} className="border-t py-2 text-ink-2 text-sm wrap-anywhere">
            <p className="text-ink-3">{formatDateTime(change.created_at)}</p>
            <p className="font-medium text-ink">Distribyutorga to'lov — {enabled ? 'ON' : 'OFF'}</p>
            {enabled && (
              <>
                <p>Manbalar: {sources.join(', ') || '—'}</p>
                <p>Filiallar: {describeBranches(config, names)}</p>
              </>
            )}
          </div>
        )
      })}
    </Section>
  )
}
