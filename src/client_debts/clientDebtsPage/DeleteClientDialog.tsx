import { useQuery } from '@tanstack/react-query'
import { TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { formatUz } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Textarea } from '#/core/ui/form/Textarea'
import { Notice } from '#/core/ui/Notice'
import { notify, showError } from '#/core/ui/toast'
import { removeDebtFiles } from '../attachments/debtFiles'
import type { ClientGroup } from '../clientDebts'
import { SalesWithDebts } from '../SalesWithDebts'
import { salesWithDebtsQuery } from '../salesWithDebtsQuery'
import { isGone } from './isGone'

type DeleteClientDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  client: ClientGroup | undefined
  onDeleted: () => void
}

/** The director erases a client with everything that hangs on him. */
export function DeleteClientDialog({ open, onOpenChange, client, onDeleted }: DeleteClientDialogProps) {
  const [reason, setReason] = useState('')
  const { save: remove, isSaving: isDeleting } = useSaveOnce(deleteClient, {
    name: 'client_delete',
    about: ({ branchId, key }) => `${branchId} ${key}`,
  })
  const sales = useQuery(salesWithDebtsQuery(open && client ? client.debts : []))
  if (!client) return null

  async function confirm({ branch_id, key }: ClientGroup) {
    const result = await remove({ branchId: branch_id, key, reason: reason.trim() })
    if (!result?.ok) return
    notify.success("✅ Mijoz butunlay o'chirildi")
    setReason('')
    onOpenChange(false)
    onDeleted()
  }

  return (
    <Dialog open={open} onOpenChange={(next) => !isDeleting && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle className="text-destructive">
            <TriangleAlert aria-hidden className="mr-2 inline size-5 -translate-y-0.5" />
            Mijozni o'chirish
          </DialogTitle>
        </DialogHeader>
        <Notice tone="destructive" title={<span className="wrap-anywhere">{client.client_name}</span>}>
          <p>
            {client.debts.length} ta qarz yozuvi · Qolgan: {formatUz(client.remaining)} so'm
          </p>
          <p className="mt-2">
            Diqqat! O'chirilganda barcha ma'lumotlar o'chib ketadi: qarz yozuvlari, to'lovlar, hisob-kitob tarixi, bildirishnomalar, rasm va
            ovozli xabarlar hamda limit. Bu amalni qaytarib bo'lmaydi.
          </p>
        </Notice>
        <SalesWithDebts sales={sales} />
        <Field
          label={
            <>
              Sabab <span className="font-normal text-ink-3">(ixtiyoriy)</span>
            </>
          }
        >
          <Textarea
            rows={2}
            placeholder="Masalan: xato kiritilgan mijoz"
            value={reason}
            onChange={(event) => setReason(event.target.value)}
            disabled={isDeleting}
          />
        </Field>
        <DialogFooter>
          <Button variant="outline" disabled={isDeleting} onClick={() => onOpenChange(false)}>
            Bekor qilish
          </Button>
          <Button variant="destructive" busy={isDeleting} disabled={!sales.data} onClick={() => confirm(client)}>
            O'chirish
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

type Deletion = { branchId: string; key: string; reason: string }

async function deleteClient({ branchId, key, reason }: Deletion, _: string, isRepeated: boolean): Promise<{ ok: boolean }> {
  try {
    const args = { _branch_id: branchId, _client_key: key, _reason: reason || null }
    const { data } = await withTimeout(backendClient.rpc('delete_client_customer', args).throwOnError())
    await removeDebtFiles(data)
    return { ok: true }
  } catch (error) {
    if (isRepeated && isGone(error)) return { ok: true }
    showError(toFriendlyError(error))
    return { ok: false }
  }
}
