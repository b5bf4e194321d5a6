import { Ban, TriangleAlert, UserCheck } from 'lucide-react'
import { sumMoney, toAmount } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { formatUzPhone } from '#/core/phone'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Notice } from '#/core/ui/Notice'
import { useIsSettled } from '#/core/ui/useIsSettled'
import { ClientDebtStatusBadge } from '../ClientDebtStatusBadge'
import { CLIENT_STATUS_BY_PRIORITY } from '../clientDebts'
import type { ClientMatch } from './findClient'

type KnownClientCardProps = { client: ClientMatch; showLimit: boolean; onOpen: () => void }

/** The client of this branch to whom the typed phone belongs, or the name without one. */
export function KnownClientCard({ client, showLimit, onOpen }: KnownClientCardProps) {
  const { client_name, cnt, remaining, worst, is_blocked } = client
  const limit = toAmount(client.limit_amount)
  const isSettled = useIsSettled([{ id: client.key }])
  return (
    <Notice
      tone={is_blocked ? 'destructive' : 'primary'}
      icon={is_blocked ? Ban : UserCheck}
      title={is_blocked ? "Mijoz to'xtatilgan" : client.phone ? 'Bu raqam bilan mijoz bor' : 'Shu ismli telefonsiz mijoz bor'}
      action={
        <div className={classes('flex flex-wrap items-center gap-x-3 gap-y-1', !isSettled && 'resting')}>
          <Button variant="outline" size="small" onClick={onOpen}>
            Mijoz kartasi
          </Button>
          {!is_blocked && <span className="text-sm">Shu mijozga yoziladi</span>}
        </div>
      }
    >
      <p className="font-semibold text-base text-ink wrap-anywhere">{client_name}</p>
      <p className="flex flex-wrap items-center gap-x-2 gap-y-1 text-ink-2">
        <span>
          {cnt} ta yozuv · qoldiq{' '}
          <span className={classes('amount font-semibold', remaining > 0 ? 'text-destructive' : 'text-success')}>
            {formatUz(remaining)} so'm
          </span>
        </span>
        {worst !== null && remaining > 0 && <ClientDebtStatusBadge status={CLIENT_STATUS_BY_PRIORITY[worst] ?? 'active'} />}
      </p>
      {showLimit && !is_blocked && limit > 0 && (
        <p className="text-ink-2">
          Limit: {formatUz(limit)} · bo'sh: {formatUz(Math.max(0, sumMoney([limit, -remaining])))} so'm
        </p>
      )}
    </Notice>
  )
}

/** He has debts in another branch too; this one becomes a debt of its own branch all the same. */
export function OtherBranchNotice({ client }: { client: ClientMatch }) {
  const { branch_nom, client_name, remaining, is_blocked } = client
  return (
    <Notice
      tone="warning"
      icon={TriangleAlert}
      title={`${branch_nom} filialida ham bor: ${client_name} — qoldiq ${formatUz(remaining)} so'm${is_blocked ? " (to'xtatilgan)" : ''}`}
    />
  )
}

type SimilarClientsProps = { clients: readonly ClientMatch[]; onChoose: (client: ClientMatch) => void }

/** The search answers while a finger is on its way to the field below. */
export function SimilarClients({ clients, onChoose }: SimilarClientsProps) {
  const isSettled = useIsSettled(clients.map(({ branch_id, key }) => ({ id: branch_id + key })))
  if (clients.length === 0) return null
  return (
    <section className={classes('rounded-field border py-1', !isSettled && 'resting')}>
      <h3 className="px-3 pt-1.5 font-medium text-ink-3 text-sm">Shunga o'xshash mijozlar bor</h3>
      {clients.map((client) => (
        <button
          key={`${client.branch_id}${client.key}`}
          type="button"
          onClick={() => onChoose(client)}
          className="list-row px-3 active:bg-sunken"
        >
          <span className="min-w-0 grow basis-40">
            <span className="block font-semibold wrap-anywhere">{client.client_name}</span>
            <span className="block text-ink-3 text-sm">
              {formatUzPhone(client.phone) || 'telefonsiz'} · {client.branch_nom}
              {client.is_blocked && (
                <>
                  {' '}
                  · <span className="font-semibold text-destructive">to'xtatilgan</span>
                </>
              )}
            </span>
          </span>
          <span className="amount ml-auto font-semibold">{formatUz(client.remaining)}</span>
        </button>
      ))}
    </section>
  )
}
