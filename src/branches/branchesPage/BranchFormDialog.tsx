import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { refreshHeads } from '#/core/query/queryKeys'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify, showError } from '#/core/ui/toast'
import type { Branch } from '../branchCards'
import { PlaceFields } from '../place/PlaceFields'
import { checkPlace, tidyPlace } from '../place/place'
import { addBranch, type BranchEntry, changeBranch, emptyBranch, toBranchEntry } from './branchWrites'

type BranchFormDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** The one to correct; without it a new one is added. */
  branch?: Branch
}

export function BranchFormDialog({ open, onOpenChange, branch }: BranchFormDialogProps) {
  const client = useQueryClient()
  const [entry, setEntry] = useState(emptyBranch)
  const [mistakes, setMistakes] = useState<ReturnType<typeof checkPlace>>({})
  const [wasOpen, setWasOpen] = useState(false)
  // A correction begins with what is stored, a new branch with what was typed and not saved.
  if (open !== wasOpen) {
    setWasOpen(open)
    setMistakes({})
    if (open && branch) setEntry(toBranchEntry(branch))
  }
  const { save, isSaving } = useSaveOnce(
    (sent: BranchEntry, id, isRepeated) => (branch ? changeBranch(branch, sent) : addBranch(sent, id, isRepeated)),
    {
      name: branch ? `branch_${branch.id}` : 'branch_new',
      about: null,
    },
  )
  const isComplete = [entry.nom.trim(), entry.work_start, entry.work_end].every(Boolean)

  async function submit() {
    if (!isComplete) return
    const typed = { ...entry, ...tidyPlace(entry) }
    const found = checkPlace(typed)
    setEntry(typed)
    setMistakes(found)
    if (Object.keys(found).length > 0) return
    const result = await save(typed)
    if (!result) return
    if (!result.ok) return showError(result.error ?? (branch ? 'Tahrirlashda xatolik' : "Filial qo'shishda xatolik"))
    if (result.earlier) tellEarlier(result.nom, result.earlier)
    else notify.success('Muvaffaqiyat', { description: branch ? 'Filial yangilandi' : "Filial qo'shildi" })
    if (!branch) setEntry(emptyBranch)
    onOpenChange(false)
    void refreshHeads(client, 'branches')
  }

  const input = (name: keyof BranchEntry) => ({
    value: entry[name],
    disabled: isSaving,
    onChange: (event: { target: { value: string } }) => setEntry({ ...entry, [name]: event.target.value }),
  })

  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{branch ? 'Filialni tahrirlash' : 'Yangi filial'}</DialogTitle>
        </DialogHeader>
        <Field label="Nomi" required>
          <Input data-autofocus placeholder="Filial nomi" {...input('nom')} />
        </Field>
        <div className="grid grid-cols-2 gap-3">
          <PlaceFields
            place={{ lat: entry.lat, lng: entry.lng }}
            onChange={(place) => {
              setEntry({ ...entry, ...place })
              setMistakes({})
            }}
            labels={{ lat: 'Kenglik (Lat)', lng: 'Uzunlik (Lng)' }}
            mistakes={mistakes}
            disabled={isSaving}
          />
          <p className="col-span-2 -mt-1 text-ink-3 text-sm">
            Xodimlar «Keldim»ni faqat shu joyda, 100 metr ichida bosa oladi. Filialni xaritada toping va uning koordinatalarini nusxalab
            qo'ying.
          </p>
          <Field label="Ish boshlanishi">
            <Input type="time" {...input('work_start')} className="px-2.5" />
          </Field>
          <Field label="Ish tugashi">
            <Input type="time" {...input('work_end')} className="px-2.5" />
          </Field>
        </div>
        <DialogFooter>
          <Button busy={isSaving} disabled={!isComplete} onClick={submit}>
            {isSaving ? 'Saqlanmoqda...' : 'Saqlash'}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
