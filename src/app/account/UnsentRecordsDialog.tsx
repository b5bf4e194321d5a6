import { useEffect, useEffectEvent, useState } from 'react'
import { useSyncStatus } from '#/core/offline/useSyncStatus'
import { countUnsent } from '#/core/session/signOut'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Spinner } from '#/core/ui/Spinner'

type UnsentRecordsDialogProps = {
  unsent: Promise<number>
  onSignOut: () => void
  /** The user stays. */
  onOpenChange: (open: false) => void
}

/** Waits while the records are being sent, and asks only as long as some of them stay behind. */
export function UnsentRecordsDialog({ unsent, onSignOut, onOpenChange }: UnsentRecordsDialogProps) {
  const [left, setLeft] = useState<number>()
  const { pending } = useSyncStatus()
  const isAsking = left !== undefined
  const showLeft = useEffectEvent((count: number) => (count === 0 ? onSignOut() : setLeft(count)))
  useEffect(() => {
    let closed = false
    const counting = isAsking ? countUnsent() : unsent
    counting.then((count) => {
      if (!closed) showLeft(count)
    })
    return () => {
      closed = true
    }
  }, [unsent, isAsking, pending])

  const stay = () => onOpenChange(false)
  return (
    <Dialog open onOpenChange={stay}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{isAsking ? `${left} ta yozuv hali yuborilmadi` : 'Yozuvlar yuborilmoqda...'}</DialogTitle>
        </DialogHeader>
        {isAsking ? (
          <DialogDescription>
            Hisobdan chiqsangiz, ular o'chib ketadi va ularni tiklab bo'lmaydi. Hisobda qolsangiz, telefonda saqlanib turadi.
          </DialogDescription>
        ) : (
          <Spinner className="mx-auto my-6" />
        )}
        <DialogFooter>
          {isAsking && (
            <Button variant="destructive" onClick={onSignOut}>
              O'chirib, chiqish
            </Button>
          )}
          <Button onClick={stay}>Hisobda qolish</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
