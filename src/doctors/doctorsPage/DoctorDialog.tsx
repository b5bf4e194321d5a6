import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { activeBranches, branchesQuery } from '#/core/query/referenceData'
import { useAuth } from '#/core/session/useAuth'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { Textarea } from '#/core/ui/form/Textarea'
import { notify } from '#/core/ui/toast'
import { EntryDialog, EntryFields, EntryFooter } from '../entry/EntryDialog'
import { type EntryState, useEntry } from '../entry/useEntry'
import { addDoctor, checkDoctor, type DoctorForm, type ListedDoctor, updateDoctor } from './doctorList'

type DoctorDialogProps = {
  open: boolean
  onClose: () => void
  /** The one to correct. */
  doctor?: ListedDoctor
  onSaved: () => void
}

export function DoctorDialog({ open, onClose, doctor, onSaved }: DoctorDialogProps) {
  const { user } = useAuth()
  const { save, state } = useEntry({
    form: 'doctor_new',
    write: ({ edited, form }: { edited?: ListedDoctor; form: DoctorForm }, attempt) =>
      edited ? updateDoctor(edited, form) : addDoctor(form, user?.id, attempt),
    onStored: ({ edited }) => notify.success(edited ? 'Shifokor yangilandi' : "Shifokor qo'shildi"),
    onChanged: onSaved,
    onClose,
    failure: 'Xatolik',
  })
  return (
    <EntryDialog open={open} title={doctor ? 'Shifokorni tahrirlash' : 'Yangi doktor'} state={state}>
      <DoctorFields doctor={doctor} state={state} onSave={(form) => save({ edited: doctor, form })} />
    </EntryDialog>
  )
}

type DoctorFieldsProps = { doctor?: ListedDoctor; state: EntryState; onSave: (form: DoctorForm) => unknown }

function DoctorFields({ doctor, state, onSave }: DoctorFieldsProps) {
  const { profile } = useAuth()
  const isManager = profile?.role === 'menejer'
  // Read anew at each opening.
  const { data: branches = [] } = useQuery({ ...branchesQuery, staleTime: 0, select: activeBranches })
  const [form, setForm] = useState<DoctorForm>({
    ism: doctor?.ism ?? '',
    telefon: doctor?.telefon ?? '',
    ixtisoslik: doctor?.ixtisoslik ?? '',
    izoh: doctor?.izoh ?? '',
    branch_id: doctor?.branch_id ?? profile?.branch_id ?? '',
  })
  const change = (values: Partial<DoctorForm>) => setForm((current) => ({ ...current, ...values }))

  function submit() {
    const mistake = checkDoctor(form)
    if (mistake) return notify.error(mistake)
    onSave(form)
  }

  return (
    <>
      <EntryFields state={state}>
        <Field label="Ism *">
          <Input placeholder="Shifokor ismi" value={form.ism} onChange={(event) => change({ ism: event.target.value })} />
        </Field>
        <Field label="Telefon">
          <Input
            type="tel"
            autoComplete="off"
            placeholder="+998 ..."
            value={form.telefon}
            onChange={(event) => change({ telefon: event.target.value })}
          />
        </Field>
        <Field label="Ixtisoslik">
          <Input placeholder="Masalan: Pediatr" value={form.ixtisoslik} onChange={(event) => change({ ixtisoslik: event.target.value })} />
        </Field>
        <Field label="Filial *" hint={isManager && "Menejer faqat o'z filialiga doktor qo'sha oladi"}>
          <ListChoice
            value={form.branch_id}
            onChange={(branch_id) => change({ branch_id })}
            options={branches.map(({ id, nom }) => ({ value: id, label: nom }))}
            disabled={isManager}
          />
        </Field>
        <Field label="Izoh">
          <Textarea rows={2} value={form.izoh} onChange={(event) => change({ izoh: event.target.value })} />
        </Field>
      </EntryFields>
      <EntryFooter state={state} label="Saqlash" busyLabel="Saqlanmoqda..." onSave={submit} />
    </>
  )
}
