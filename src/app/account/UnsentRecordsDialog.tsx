import { useEffect, useEffectEvent, useState } from 'react'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Spinner } from '#/core/ui/Spinner'

type UnsentRecordsDialogProps = { unsent: Promise<number>; onAnswer: (signOut: boolean) => void }

/** Waits while the records are being sent, and asks only when some of them stay behind. */
export function UnsentRecordsDialog({ unsent, onAnswer }: UnsentRecordsDialogProps) {
  const [left, setLeft] = useState<number>()
  const showLeft = useEffectEvent((count: number) => (count === 0 ? onAnswer(true) : setLeft(count)))
  useEffect(() => {
    let closed = false
    unsent.then((count) => {
      if (!closed) showLeft(count)
    })
    return () => {
      closed = true
    }
  }, [unsent])

  return (
    <Dialog open onOpenChange={() => onAnswer(false)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{left === undefined ? 'Yozuvlar yuborilmoqda...' : `${left} ta yozuv hali yuborilmadi`}</DialogTitle>
        </DialogHeader>
        {left === undefined ? (
          <Spinner className="mx-auto my-6" />
        ) : (
          <DialogDescription>
            Hisobdan chiqsangiz, ular o'chib ketadi va ularni tiklab bo'lmaydi. Hisobda qolsangiz, telefonda saqlanib turadi.
          </DialogDescription>
        )}
        <DialogFooter>
          {left !== undefined && (
            <Button variant="destructive" onClick={() => onAnswer(true)}>
              O'chirib, chiqish
            </Button>
          )}
          <Button onClick={() => onAnswer(false)}>Hisobda qolish</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
