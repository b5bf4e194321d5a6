import { useQuery } from '@tanstack/react-query'
import { Check, HandCoins } from 'lucide-react'
import { Suspense, useState } from 'react'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { lazyDialog } from '#/core/ui/lazyDialog'
import { Spinner } from '#/core/ui/Spinner'
import { Tooltip } from '#/core/ui/Tooltip'
import { Waiting } from '#/core/ui/Waiting'
import { getSupplierPaymentPermission } from '#/sales/paymentPermissions'

const PaymentPermissionsPanel = lazyDialog(async () => (await import('#/sales/PaymentPermissionsPanel')).PaymentPermissionsPanel)

/** Shows whether the colleague may pay distributors, and opens the editor of that right. */
export function SupplierPaymentPermissionButton({ person }: { person: { user_id: string; ism: string } }) {
  const [isOpen, setIsOpen] = useState(false)
  const permission = useQuery({
    queryKey: ['payment-permission-enabled', person.user_id],
    queryFn: async () => (await getSupplierPaymentPermission(person.user_id))?.enabled ?? false,
  })
  const isOn = permission.data ?? false
  return (
    <>
      <Tooltip text={`Distribyutorga to'lov: ${isOn ? 'Yoqilgan' : "O'chirilgan"}`}>
        <Button
          variant="outline"
          size="icon"
          aria-label="Distribyutorga to'lov huquqi"
          className={classes('relative rounded-full', isOn ? 'text-success ring-2 ring-success' : 'text-ink-3')}
          onClick={() => setIsOpen(true)}
        >
          {permission.isLoading ? <Spinner /> : <HandCoins aria-hidden />}
          {isOn && (
            <span aria-hidden className="absolute -right-1 -bottom-1 grid size-4.5 place-items-center rounded-full bg-success text-white">
              <Check className="size-3" />
            </span>
          )}
        </Button>
      </Tooltip>
      <Dialog open={isOpen} onOpenChange={setIsOpen}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>Distribyutorga to'lov huquqi</DialogTitle>
            <DialogDescription>{person.ism}</DialogDescription>
          </DialogHeader>
          <Suspense fallback={<Waiting />}>
            <PaymentPermissionsPanel user={person} onChanged={() => void permission.refetch()} />
          </Suspense>
        </DialogContent>
      </Dialog>
    </>
  )
}
