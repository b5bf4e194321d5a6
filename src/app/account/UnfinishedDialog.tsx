import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react'
import { countHalfDone, subscribeHalfDone } from '#/core/halfDone'
import { useSyncStatus } from '#/core/offline/useSyncStatus'
import { describeUnsent, isNothing, type Unfinished } from '#/core/session/lossQuestion'
import { countUnfinished } from '#/core/session/signOut'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Spinner } from '#/core/ui/Spinner'

const TRY_EVERY_MS = 5000

type UnfinishedDialogProps = {
  left: Promise<Unfinished>
  onSignOut: () => void
  /** The user stays. */
  onOpenChange: (open: false) => void
}

/** Waits while all of it is being sent and settled, and asks only as long as something stays behind. */
export function UnfinishedDialog({ left, onSignOut, onOpenChange }: UnfinishedDialogProps) {
  const [found, setFound] = useState<Unfinished>()
  const { syncing, syncNow } = useSyncStatus()
  const halfDone = useSyncExternalStore(subscribeHalfDone, countHalfDone)
  const isAsking = found !== undefined
  const show = useEffectEvent((now: Unfinished) => (isNothing(now) ? onSignOut() : setFound(now)))
  useEffect(() => {
    let closed = false
    const counting = isAsking ? countUnfinished() : left
    counting.then((now) => {
      if (!closed) show(now)
    })
    return () => {
      closed = true
    }
  }, [left, isAsking, syncing, halfDone])
  // A phone often does not hear that a dead network lives again, and its user would give up what can be sent by now.
  useEffect(() => {
    const timer = setInterval(() => void syncNow(), TRY_EVERY_MS)
    return () => clearInterval(timer)
  }, [syncNow])

  const stay = () => onOpenChange(false)
  return (
    <Dialog open onOpenChange={stay}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>
            {found ? describeUnsent(found) || `${found.halfDone} ta to'lov yarim yo'lda qoldi` : 'Yozuvlar yuborilmoqda...'}
          </DialogTitle>
        </DialogHeader>
        {found ? <Consequences {...found} /> : <Spinner className="mx-auto my-6" />}
        <DialogFooter>
          {found && (
            <Button variant="destructive" onClick={onSignOut}>
              {found.unsent > 0 ? "O'chirib, chiqish" : 'Baribir chiqish'}
            </Button>
          )}
          <Button onClick={stay}>Hisobda qolish</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

function Consequences({ unsent, attendance, halfDone }: Unfinished) {
  return (
    <DialogDescription className="grid gap-2">
      {unsent > 0 && (
        <span>Hisobdan chiqsangiz, yozuvlar o'chib ketadi va ularni tiklab bo'lmaydi. Hisobda qolsangiz, telefonda saqlanib turadi.</span>
      )}
      {attendance > 0 && (
        <span>Davomat o'chmaydi. Hisobda qolsangiz, keyin o'zi yuboriladi; chiqsangiz, faqat shu telefonda qayta kirganingizda.</span>
      )}
      {halfDone > 0 && (
        <span>
          {unsent + attendance > 0 && `Yana ${halfDone} ta to'lov yarim yo'lda qoldi. `}
          Kassa hozir noto'g'ri ko'rsatadi. Hisobda qolsangiz, internet qaytganda to'g'rilanadi; chiqsangiz, faqat shu telefonda qayta
          kirganingizda.
        </span>
      )}
    </DialogDescription>
  )
}
