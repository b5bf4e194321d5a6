/*
 * Lets a manager or director move part of a campaign to another branch: chosen serial numbers for
 * 'motiv', a sum for 'srog'. The outer component owns saving, messages and closing; TransferForm
 * holds the input and the queries for branches, campaigns and free serials. On submit the form
 * hands a TransferEntry up and waits for a boolean. Only false, a refusal, makes it reload its
 * lists, while the input stays for another try.
 */
import { useQuery } from '@tanstack/react-query'
import { ArrowLeftRight, Info } from 'lucide-react'
import { useState } from 'react'
import { toAmount } from '#/core/money'
import { joinReads } from '#/core/query/joinReads'
import { activeBranches, branchesQuery } from '#/core/query/referenceData'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { isDirector, isManagerOrDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { FailedState } from '#/core/ui/FailedState'
import { Field } from '#/core/ui/form/Field'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Textarea } from '#/core/ui/form/Textarea'
import { Notice } from '#/core/ui/Notice'
import { Segmented } from '#/core/ui/Segmented'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify } from '#/core/ui/toast'
import { formatBonus } from '../bonusFigures'
import { DialogFigures } from './DialogFigures'
import { SerialPicker } from './SerialPicker'
import type { SerialChoice } from './serialChoice'
import { submitCampaignTransfer, type TransferEntry } from './submitCampaignTransfer'
import { freeSerialsQuery, sourceCampaignsQuery, type TransferKind } from './transferQueries'

type CampaignTransferDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** Without it the user chooses. */
  lockKind?: TransferKind
  /**
   * Selected at the start, but the user may choose another. It shows as selected only once the
   * loaded list contains it.
   */
  presetCampaignId?: string
  /**
   * Runs after a success, also when an earlier attempt stands, and before the dialog is asked to
   * close.
   */
  onTransferred?: () => void
}

/** Moves a part of a running campaign to another branch. */
export function CampaignTransferDialog({ open, onOpenChange, lockKind, presetCampaignId, onTransferred }: CampaignTransferDialogProps) {
  const { profile } = useAuth()
  const { save, isSaving } = useSaveOnce(submitCampaignTransfer, {
    name: 'campaign_transfer',
    open,
    about: null,
    beside: ['reason', 'campaign', 'serials'],
  })

  async function submit(entry: TransferEntry): Promise<boolean> {
    const result = await save(entry)
    // Without a result there is nothing to report: the dialog stays open, and true keeps the form
    // from reloading as if refused.
    if (!result) return true
    if (!result.ok) {
      notify.error(result.error)
      return false
    }
    if (result.earlier) tellEarlier(result.stands, result.earlier)
    else notify.success("Filialga muvaffaqiyatli o'tkazildi")
    onTransferred?.()
    onOpenChange(false)
    return true
  }

  // Has to stay below the hooks, which React needs to run in the same order at every render, also
  // when the role changes.
  if (!isManagerOrDirector(profile?.role)) return null
  // Requests to close through the Dialog itself are ignored while saving. The key mounts a new
  // form when the locked kind or the preset campaign changes, because the form reads both into its
  // state only once.
  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>
            <ArrowLeftRight aria-hidden className="mr-2 inline size-5 -translate-y-0.5 text-primary" />
            Filialga o'tkazish
          </DialogTitle>
        </DialogHeader>
        <TransferForm
          key={`${lockKind} ${presetCampaignId}`}
          lockKind={lockKind}
          presetCampaignId={presetCampaignId}
          isSaving={isSaving}
          onSubmit={submit}
          onCancel={() => onOpenChange(false)}
        />
      </DialogContent>
    </Dialog>
  )
}

/**
 * Typed as a Record, so a new TransferKind does not compile until it has a text here and a unit
 * below.
 */
const NOTES: Record<TransferKind, string> = {
  motiv:
    "Aynan tanlangan raqamlar yangi filialga biriktiriladi. Manba filial ushbu raqamlarni sota olmaydi. Bonus foizi va sanalar o'zgarmaydi.",
  srog: "Bonus foizi, sanalar o'zgarmaydi. Yangi filialda bog'langan kampaniya ochiladi. Atomik tranzaksiya.",
}

const UNITS: Record<TransferKind, string> = { motiv: 'dona', srog: "so'm" }

type TransferFormProps = Pick<CampaignTransferDialogProps, 'lockKind' | 'presetCampaignId'> & {
  isSaving: boolean
  /** False when it was refused. */
  onSubmit: (entry: TransferEntry) => Promise<boolean>
  onCancel: () => void
}

/** Empty at every opening. */
function TransferForm({ lockKind, presetCampaignId = '', isSaving, onSubmit, onCancel }: TransferFormProps) {
  const { user, profile } = useAuth()
  // The props give only the first value; later changes of them reach the state through the key set
  // by the parent.
  const [kind, setKind] = useState<TransferKind>(lockKind ?? 'motiv')
  const [campaignId, setCampaignId] = useState(presetCampaignId)
  const [toBranchId, setToBranchId] = useState('')
  // Kept as text so that the field can be empty; it becomes a number on submit.
  const [amountText, setAmountText] = useState('')
  // Holds what the user ticked, including numbers that may no longer be free. What is shown as
  // chosen is `serials` below.
  const [picked, setPicked] = useState<SerialChoice>(new Set())
  const [reason, setReason] = useState('')

  // Null stands for a director, who is not tied to a branch, but also for a manager whose profile
  // has none.
  const ownBranchId = isDirector(profile?.role) ? null : (profile?.branch_id ?? null)
  // Tells those two cases apart: without a branch, a manager's query stays off instead of running
  // with the same null as a director's.
  const hasBranch = isDirector(profile?.role) || ownBranchId !== null
  // Refetched at every mount, even when the cached list still counts as fresh.
  const branches = useQuery({ ...branchesQuery, select: activeBranches, refetchOnMount: 'always' })
  const campaigns = useQuery({ ...sourceCampaignsQuery(kind, ownBranchId), enabled: hasBranch })
  // Joined so that the form has one error state and one retry for both lists. The failure replaces
  // the campaign field only when there is no data to show.
  const lists = joinReads({ branches, campaigns })
  const offered = campaigns.data ?? []
  // Undefined while loading, and also after a switch of kind, when the old id is not among the new
  // campaigns. The parts below that depend on a campaign then disappear without the id being
  // cleared.
  const campaign = offered.find(({ id }) => id === campaignId)
  // Sums have no serial numbers, so this runs only for 'motiv', and only once the campaign is
  // found in the list.
  const free = useQuery({ ...freeSerialsQuery(campaignId), enabled: kind === 'motiv' && campaign !== undefined })

  const nameOf = (branchId: string | null) => branches.data?.find(({ id }) => id === branchId)?.nom ?? '—'
  // Used by the two share buttons. Half is rounded down, so 101 gives 50, while half of 1 gives 0
  // and empties the field.
  const setAmount = (amount: number) => setAmountText(amount > 0 ? String(amount) : '')
  // A number that somebody has sold meanwhile is no longer chosen.
  const serials = (free.data ?? []).filter((serial) => picked.has(serial))

  // Serial numbers belong to one campaign, so the picks must not carry over to the next.
  function chooseCampaign(id: string) {
    setCampaignId(id)
    setPicked(new Set())
  }

  async function submit() {
    // Both lists go along: what was ticked, and what of it is still free. With 3, 9 and 10 ticked
    // and 9 sold meanwhile, `picked` is 3, 9, 10 and `serials` 3, 10. The comparison function is
    // needed because the default sort puts 10 before 3.
    const chosen = { picked: [...picked].sort((a, b) => a - b), serials }
    const amount = toAmount(amountText)
    if (await onSubmit({ kind, campaignId, campaign, toBranchId, amount, ...chosen, reason, userId: user?.id ?? '' })) return
    // A refusal may mean that the remainder or the free numbers have changed, so they are loaded
    // again. Nothing waits for these reads, and the form stays usable.
    void campaigns.refetch()
    // Repeats the condition of `enabled`, because calling refetch directly runs a query even when
    // it is disabled.
    if (kind === 'motiv' && campaign) void free.refetch()
  }

  // The target list leaves out the campaign's own branch. The picker is given `serials` rather
  // than `picked`, so a number that is no longer free loses its tick by itself. Switching the kind
  // also changes the unit, the note and whether numbers or a sum are asked for.
  return (
    <>
      {!lockKind && (
        <Segmented
          label="Kampaniya turi"
          value={kind}
          onChange={setKind}
          options={[
            { value: 'motiv', label: 'Motiv' },
            { value: 'srog', label: 'Muddati yaqin' },
          ]}
        />
      )}
      {lists.isError && !lists.data ? (
        <FailedState title="Kampaniyalar yuklanmadi" onRetry={() => void lists.refetch()} busy={lists.isFetching} />
      ) : (
        <Field label="Kampaniya">
          <ListChoice
            value={campaign ? campaignId : ''}
            onChange={chooseCampaign}
            disabled={offered.length === 0 || isSaving}
            placeholder={campaigns.isLoading ? 'Yuklanmoqda…' : offered.length === 0 ? "Mavjud kampaniya yo'q" : 'Tanlang'}
            options={offered.map(({ id, branch_id, title, remaining }) => ({
              value: id,
              label: `${title} · ${nameOf(branch_id)} · qoldiq ${formatBonus(remaining)} ${UNITS[kind]}`,
            }))}
          />
        </Field>
      )}
      {campaign && (
        <>
          <DialogFigures
            figures={[
              { label: 'Qaysi filialdan', value: nameOf(campaign.branch_id) },
              { label: 'Qoldiq', value: `${formatBonus(campaign.remaining)} ${UNITS[kind]}` },
            ]}
          />
          <Field label="Qaysi filialga">
            <ListChoice
              value={toBranchId}
              onChange={setToBranchId}
              disabled={isSaving}
              placeholder="Filial tanlang"
              options={(branches.data ?? [])
                .filter(({ id }) => id !== campaign.branch_id)
                .map(({ id, nom }) => ({ value: id, label: nom }))}
            />
          </Field>
          {kind === 'motiv' ? (
            <SerialPicker free={free} chosen={new Set(serials)} onChange={setPicked} />
          ) : (
            <div className="grid gap-2">
              <Field label="O'tkaziladigan summa">
                <MoneyInput value={amountText} onChange={setAmountText} disabled={isSaving} className="h-14 font-bold text-xl" />
              </Field>
              <div className="grid grid-cols-2 gap-2">
                <Button variant="outline" size="small" onClick={() => setAmount(Math.floor(campaign.remaining / 2))}>
                  50%
                </Button>
                <Button variant="outline" size="small" onClick={() => setAmount(campaign.remaining)}>
                  To'liq (100%)
                </Button>
              </div>
            </div>
          )}
        </>
      )}
      <Field label="Sabab (majburiy, ≥5 belgi)">
        <Textarea
          rows={2}
          placeholder="Masalan: Asosiy filialda zaxira ko'p, Yunusobodga yetishmaydi"
          value={reason}
          disabled={isSaving}
          onChange={(event) => setReason(event.target.value)}
        />
      </Field>
      <Notice title={<span className="font-normal text-sm">{NOTES[kind]}</span>} tone="neutral" icon={Info} />
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onCancel}>
          Bekor qilish
        </Button>
        <Button busy={isSaving} onClick={submit}>
          Tasdiqlash va o'tkazish
        </Button>
      </DialogFooter>
    </>
  )
}
