import { UserRoundPen } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { backendClient } from '#/core/backend/client'
import { correctBy } from '#/core/backend/correctRow'
import { toFriendlyError } from '#/core/backend/errors'
import { messageOf } from '#/core/backend/requests'
import { formatUzPhone } from '#/core/phone'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { PhoneInput } from '#/core/ui/form/PhoneInput'
import { Notice } from '#/core/ui/Notice'
import { notify, showError } from '#/core/ui/toast'
import { useIsSettled } from '#/core/ui/useIsSettled'
import type { ClientGroup } from '../clientDebts'
import { isGone } from './isGone'

type ClientChange = {
  branchId: string
  key: string
  name: string
  phone: string
  address: string
  merge: boolean
  seen: { name: string; address: string }
}
/** `other`: the client to whom the new phone or name belongs already. */
type Outcome = { ok: true } | { ok: false; other?: string }

type EditClientDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  client: ClientGroup | undefined
  onSaved: () => void
}

/** The director corrects a client on all his debts, or makes two clients one. */
export function EditClientDialog({ open, onOpenChange, client, onSaved }: EditClientDialogProps) {
  const { save, isSaving } = useSaveOnce(updateClient, { name: 'client_edit', about: 'itself' })

  async function submit(change: ClientChange): Promise<Outcome | undefined> {
    if (!change.name.trim()) return void notify.error("Mijoz ismi bo'sh bo'lmasin")
    const result = await save(change)
    if (result?.ok) {
      notify.success("✅ Mijoz ma'lumotlari yangilandi")
      onOpenChange(false)
      onSaved()
    }
    return result
  }

  return (
    <Dialog open={open && client !== undefined} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>
            <UserRoundPen aria-hidden className="mr-2 inline size-5 -translate-y-0.5 text-primary" />
            Mijoz ma'lumotlari
          </DialogTitle>
          <DialogDescription>
            Mijozning barcha {client?.debts.length} ta yozuvida yangilanadi. Limit va to'xtatish belgisi saqlanib qoladi.
          </DialogDescription>
        </DialogHeader>
        {/* The fields belong to the client and not to his latest figures, which change while somebody types. */}
        {client && <ClientForm key={client.gid} client={client} isSaving={isSaving} onSave={submit} />}
      </DialogContent>
    </Dialog>
  )
}

async function updateClient(
  { branchId, key, name, phone, address, merge, seen }: ClientChange,
  _: string,
  isRepeated: boolean,
): Promise<Outcome> {
  try {
    const args = { _branch_id: branchId, _client_key: key, _name: name, _phone: phone, _address: address, _merge: merge, _seen: seen }
    await correctBy(backendClient.rpc('update_client_info', args).throwOnError())
    return { ok: true }
  } catch (error) {
    const [, other] = messageOf(error).split('MERGE_NEEDED:')
    if (other !== undefined) return { ok: false, other: other.trim() || 'boshqa mijoz' }
    // With his new phone he is no longer found under the old one.
    if (isRepeated && isGone(error)) return { ok: true }
    showError(toFriendlyError(error))
    return { ok: false }
  }
}

type ClientFormProps = { client: ClientGroup; isSaving: boolean; onSave: (change: ClientChange) => Promise<Outcome | undefined> }

function ClientForm({ client, isSaving, onSave }: ClientFormProps) {
  const [seen] = useState({ name: client.client_name, address: client.address ?? '' })
  const [name, setName] = useState(seen.name)
  const [phone, setPhone] = useState(() => formatUzPhone(client.phone))
  const [address, setAddress] = useState(seen.address)
  const [other, setOther] = useState<string>()
  // The second tap on "Saqlash" would make two clients one.
  const isSettled = useIsSettled(other === undefined ? undefined : [{ id: other }])

  async function send(merge: boolean) {
    const result = await onSave({ branchId: client.branch_id, key: client.key, name, phone, address, merge, seen })
    if (result && !result.ok && result.other) setOther(result.other)
  }
  function submit(event: FormEvent) {
    event.preventDefault()
    if (!other) void send(false)
  }
  /** The answer held for what was sent. */
  const change = (set: (value: string) => void) => (value: string) => {
    setOther(undefined)
    set(value)
  }

  return (
    <form onSubmit={submit} noValidate className="grid gap-4">
      <Field label="Mijoz ismi" required>
        <Input value={name} onChange={(event) => change(setName)(event.target.value)} disabled={isSaving} autoComplete="off" />
      </Field>
      <Field label="Telefon">
        <PhoneInput value={phone} onChange={change(setPhone)} disabled={isSaving} />
      </Field>
      <Field label="Manzil">
        <Input value={address} onChange={(event) => change(setAddress)(event.target.value)} disabled={isSaving} autoComplete="off" />
      </Field>
      {other ? (
        <Notice
          tone="warning"
          title={
            <span className="font-normal text-ink">
              Bu raqam bilan <strong className="wrap-anywhere">{other}</strong> allaqachon bor. Ikki mijozni bittaga birlashtiraymi? Qarzlar
              va to'lovlar birga ko'rinadi.
            </span>
          }
          action={
            <div className={classes('grid grid-cols-2 gap-2', !isSettled && 'resting')}>
              <Button variant="outline" disabled={isSaving} onClick={() => setOther(undefined)}>
                Bekor
              </Button>
              <Button busy={isSaving} onClick={() => send(true)} className="px-2">
                Birlashtirish
              </Button>
            </div>
          }
        />
      ) : (
        <DialogFooter>
          <Button type="submit" busy={isSaving}>
            Saqlash
          </Button>
        </DialogFooter>
      )}
    </form>
  )
}
