import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { findReason, toFriendlyError } from '#/core/backend/errors'
import { formatDateDmy } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { hapticSuccess } from '#/core/haptics'
import { fmtSom } from '#/core/numberFormat'
import { type NamesById, useBranchNames, useStaffNames } from '#/core/query/referenceData'
import { useInvalidateDashboards } from '#/core/query/useInvalidateDashboards'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Records } from '#/core/ui/Records'
import { notify, showError } from '#/core/ui/toast'
import { useIsSettled } from '#/core/ui/useIsSettled'
import { validateRejectReason } from '../shortages'
import { ListState } from './ListState'
import { NoteDialog } from './NoteDialog'
import { actionsQuery, type ShortageAction, type Viewer } from './problemQueries'
import { type Decision, decideAction } from './settleShortage'
import { ACTION_LABELS, SOURCE_LABELS } from './words'

type ShortageActionsPanelProps = { viewer: Viewer; isShownBranch: (branchId: string) => boolean }

const groupByCreator = (actions: ShortageAction[]) =>
  [...groupBy(actions, (action) => `${action.branch_id} ${action.created_by}`)].map(([id, actions]) => ({ id, actions }))

/** The resolutions that await the director, who decides here; for a manager all that he has sent, with what became of them. */
export function ShortageActionsPanel({ viewer, isShownBranch }: ShortageActionsPanelProps) {
  const names = useStaffNames()
  const branchNames = useBranchNames()
  const query = useQuery({
    ...actionsQuery(viewer),
    select: (actions) => groupByCreator(actions.filter((action) => isShownBranch(action.branch_id))),
  })
  const { decide, isDeciding } = useDecide(() => setRejected(undefined))
  const [rejected, setRejected] = useState<ShortageAction>()
  const isSettled = useIsSettled(query.data?.flatMap(({ actions }) => actions))

  return (
    <>
      <Records
        title={viewer.isDirector ? 'Tasdiq kutayotganlar' : 'So‘rovlarim tarixi'}
        end={<ListState query={query} />}
        query={query}
        empty="Yo‘q"
        failedTitle={toFriendlyError(query.error)}
        card={({ actions }) => (
          <>
            <h3 className="text-base wrap-anywhere">{describeGroup(actions, branchNames, names)}</h3>
            <ul>
              {actions.map((action) => (
                <li key={action.id} className="grid gap-2 border-t py-3 first:border-t-0 last:pb-0">
                  <ActionText action={action} names={names} />
                  {viewer.isDirector ? (
                    <div className={classes('flex flex-wrap gap-2', !isSettled && 'resting')}>
                      <Button size="small" disabled={isDeciding} onClick={() => decide({ id: action.id, reason: null })}>
                        Tasdiqlash
                      </Button>
                      <Button
                        size="small"
                        variant="outline"
                        className="text-destructive"
                        disabled={isDeciding}
                        onClick={() => setRejected(action)}
                      >
                        Rad etish
                      </Button>
                    </div>
                  ) : (
                    <Outcome action={action} />
                  )}
                </li>
              ))}
            </ul>
          </>
        )}
      />
      {rejected && (
        <NoteDialog
          title="Rad etish"
          description={
            <>
              <b className="block">
                {branchNames.get(rejected.branch_id) ?? 'Filial'} · {formatDateDmy(rejected.sana)} · {fmtSom(rejected.amount)}
              </b>
              Rad etilsa savdo ham, qoldiq ham o‘zgarmaydi.
            </>
          }
          label="Sabab (majburiy)"
          isSaving={isDeciding}
          onClose={() => setRejected(undefined)}
        >
          {(reason) => (
            <Button variant="destructive" disabled={!reason.trim()} busy={isDeciding} onClick={() => decide({ id: rejected.id, reason })}>
              Rad etish
            </Button>
          )}
        </NoteDialog>
      )}
    </>
  )
}

function useDecide(onDone: () => void) {
  const refresh = useInvalidateDashboards()
  const { save, isSaving } = useSaveOnce((decision: Decision, _, isRepeated) => decideAction(decision, isRepeated), {
    name: 'shortage_decision',
    about: 'itself',
  })

  async function decide(decision: Decision) {
    const mistake = validateRejectReason(decision.reason === null, decision.reason ?? '')
    if (mistake) return showError(mistake)
    const result = await save(decision)
    if (!result) return
    // Also after a refusal: another director may have been faster.
    void refresh()
    if (!result.ok) return showError(result.error)
    hapticSuccess()
    notify.success(decision.reason === null ? 'Tasdiqlandi' : 'Rad etildi')
    onDone()
  }
  return { decide, isDeciding: isSaving }
}

function describeGroup(actions: readonly ShortageAction[], branchNames: NamesById, names: NamesById): string {
  const [first] = actions
  const branch = branchNames.get(first?.branch_id ?? '') ?? 'Filial'
  const creator = names.get(first?.created_by ?? '') ?? '—'
  return `${branch} menejeri ${creator} · ${new Set(actions.map(({ sana }) => sana)).size} kunni to‘ldirdi`
}

function ActionText({ action, names }: { action: ShortageAction; names: NamesById }) {
  const source = action.source ? SOURCE_LABELS[action.source] : '—'
  const debtor = action.employee_id && (names.get(action.employee_id) ?? 'Xodim')
  return (
    <div className="wrap-anywhere">
      <p className="flex flex-wrap justify-between gap-x-3">
        <span className="font-medium">
          {formatDateDmy(action.sana)} · {ACTION_LABELS[action.action]}
        </span>
        <span className="amount ml-auto font-bold">{fmtSom(action.amount)}</span>
      </p>
      <p className="text-ink-3 text-sm">
        Manba: {source}
        {debtor && ` · ${debtor}`}
      </p>
      {action.izoh && <p className="text-ink-2 text-sm">{action.izoh}</p>}
    </div>
  )
}

const OUTCOMES: Record<string, { label: string; tone: Tone }> = {
  pending: { label: 'Kutilmoqda', tone: 'warning' },
  approved: { label: 'Tasdiqlandi', tone: 'success' },
}

/** Backends have named it differently. */
const REASON_FIELDS = ['reject_reason', 'rejection_reason', 'reason']

function Outcome({ action }: { action: ShortageAction }) {
  const { label, tone } = OUTCOMES[action.status] ?? { label: 'Rad etildi', tone: 'destructive' }
  const reason = findReason(action, REASON_FIELDS)
  return (
    <div>
      <Badge tone={tone}>{label}</Badge>
      {reason && <p className="mt-1 text-sm wrap-anywhere">Rad sababi: {reason}</p>}
    </div>
  )
}
