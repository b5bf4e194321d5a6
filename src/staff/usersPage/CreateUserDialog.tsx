import { useState } from 'react'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { normalizeLogin } from '#/core/session/logins'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { notify } from '#/core/ui/toast'
import { emptyUserForm } from './accountForm'
import { createUser } from './accounts'
import { UserForm } from './UserForm'
import { useLoginState } from './useLoginState'

type CreateUserDialogProps = { open: boolean; onOpenChange: (open: boolean) => void; onCreated: () => void }

export function CreateUserDialog({ open, onOpenChange, onCreated }: CreateUserDialogProps) {
  const { save, isSaving } = useSaveOnce(createUser)
  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Yangi foydalanuvchi</DialogTitle>
        </DialogHeader>
        <NewUserForm save={save} isSaving={isSaving} onCreated={onCreated} />
      </DialogContent>
    </Dialog>
  )
}

type NewUserFormProps = {
  save: (entry: Parameters<typeof createUser>[0]) => Promise<Awaited<ReturnType<typeof createUser>> | undefined>
  isSaving: boolean
  onCreated: () => void
}

function NewUserForm({ save, isSaving, onCreated }: NewUserFormProps) {
  const [form, setForm] = useState(emptyUserForm)
  const login = useLoginState(form.username)

  async function submit() {
    const result = await save({ form, wasFree: login === 'ok' })
    if (!result) return
    if (!result.ok) return notify.error('Yaratilmadi', { description: result.error })
    notify.success('Yaratildi', { description: `${form.ism.trim()} — login: ${normalizeLogin(form.username)}` })
    onCreated()
  }

  return <UserForm form={form} onChange={setForm} login={login} isSaving={isSaving} onSubmit={() => void submit()} />
}
