import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { formatDateDmy } from '#/core/days'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { DayPicker } from '#/core/ui/form/DayPicker'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Loaded } from '#/core/ui/Loaded'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import type { MotivationCampaign } from '../../campaign'
import { MedicineImagePicker } from './MedicineImagePicker'
import {
  type CampaignEntry,
  changeCampaign,
  createCampaign,
  editedCampaignQuery,
  findMistake,
  newCampaign,
  toCampaignEntry,
} from './saveCampaign'

type CampaignFormDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  branches: readonly { id: string; nom: string }[]
  defaultBranchId?: string | null
  onSaved: () => void
  /** The one to correct; without it a new one is made. */
  campaign?: Pick<MotivationCampaign, 'id'>
}

export function CampaignFormDialog({ open, onOpenChange, branches, defaultBranchId, onSaved, campaign }: CampaignFormDialogProps) {
  const { user, profile } = useAuth()
  const { save, isSaving } = useSaveOnce(
    (entry: CampaignEntry, id, isRepeated) =>
      campaign ? changeCampaign(campaign.id, entry) : createCampaign(entry, { id, isRepeated, createdBy: user?.id }),
    { name: campaign ? `campaign_${campaign.id}` : 'campaign_new', about: null, open },
  )
  const today = useToday()
  const ownBranch = profile?.role === 'menejer' ? profile.branch_id : null
  const branchId = defaultBranchId || ownBranch || ''

  async function submit(entry: CampaignEntry) {
    const mistake = findMistake(entry)
    if (mistake) return notify.error(mistake)
    const result = await save(entry)
    if (!result) return
    if (!result.ok) return notify.error(result.error)
    if (result.stands) tellEarlier(result.stands, 'changed')
    else notify.success(campaign ? 'Motiv yangilandi' : 'Motiv yaratildi')
    onSaved()
    onOpenChange(false)
  }

  const form = { isSaving, onCancel: () => onOpenChange(false), onSubmit: submit }
  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{campaign ? 'Motivni tahrirlash' : 'Yangi motiv'}</DialogTitle>
          {!campaign && <DialogDescription>Yaratilgan sana: {formatDateDmy(today)}</DialogDescription>}
        </DialogHeader>
        {campaign ? (
          <EditForm key={campaign.id} id={campaign.id} {...form} />
        ) : (
          <CampaignForm
            key={branchId}
            {...form}
            first={newCampaign(branchId)}
            branches={isDirector(profile?.role) ? branches : undefined}
            saveLabel="Yaratish"
          />
        )}
      </DialogContent>
    </Dialog>
  )
}

type FormProps = { isSaving: boolean; onCancel: () => void; onSubmit: (entry: CampaignEntry) => void }

function EditForm({ id, ...form }: FormProps & { id: string }) {
  const campaign = useQuery(editedCampaignQuery(id))
  return (
    <Loaded query={campaign}>
      {(found) => <CampaignForm {...form} first={toCampaignEntry(found)} stored={found.image_url} saveLabel="Saqlash" />}
    </Loaded>
  )
}

type CampaignFormProps = FormProps & {
  first: CampaignEntry
  /** The campaign's picture. */
  stored?: string | null
  /** To choose from; without them the branch is given. */
  branches?: readonly { id: string; nom: string }[]
  saveLabel: string
}

/** It lives as long as the dialog is open: a list that is read again changes nothing here. */
function CampaignForm({ first, stored, branches, saveLabel, isSaving, onCancel, onSubmit }: CampaignFormProps) {
  const [entry, setEntry] = useState(first)
  const change = (changes: Partial<CampaignEntry>) => setEntry((before) => ({ ...before, ...changes }))
  return (
    <>
      <fieldset disabled={isSaving} className="grid min-w-0 gap-4">
        <MedicineImagePicker picture={entry.picture} stored={stored} disabled={isSaving} onChange={(picture) => change({ picture })} />
        <Field label="Dori nomi">
          <Input
            placeholder="Masalan: Paracetamol 500mg"
            enterKeyHint="next"
            value={entry.name}
            onChange={(event) => change({ name: event.target.value })}
          />
        </Field>
        {branches && (
          <Field label="Filial">
            <ListChoice
              placeholder="Filialni tanlang"
              value={entry.branchId}
              onChange={(branchId) => change({ branchId })}
              options={branches.map(({ id, nom }) => ({ value: id, label: nom }))}
            />
          </Field>
        )}
        <div className="grid grid-cols-2 gap-3">
          <Field label="Umumiy miqdor">
            <MoneyInput placeholder="100" value={entry.total} onChange={(total) => change({ total })} />
          </Field>
          <Field label="Bonus / dona (UZS)">
            <MoneyInput placeholder="5,000" value={entry.bonus} onChange={(bonus) => change({ bonus })} />
          </Field>
          {/* Pressed again, the chosen day stays. */}
          <Field label="Boshlanish">
            <DayPicker value={entry.start} onChange={(start) => start && change({ start })} />
          </Field>
          <Field label="Tugash">
            <DayPicker value={entry.end} onChange={(end) => end && change({ end })} />
          </Field>
        </div>
      </fieldset>
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onCancel}>
          Bekor qilish
        </Button>
        <Button busy={isSaving} onClick={() => onSubmit(entry)}>
          {saveLabel}
        </Button>
      </DialogFooter>
    </>
  )
}
