import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'

type UnsentRecordsDialogProps = { unsent: number; onAnswer: (signOut: boolean) => void }

export function UnsentRecordsDialog({ unsent, onAnswer }: UnsentRecordsDialogProps) {
  return (
    <Dialog open onOpenChange={() => onAnswer(false)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{unsent} ta yozuv hali yuborilmadi</DialogTitle>
        </DialogHeader>
        <DialogDescription>
          Hisobdan chiqsangiz, ular o'chib ketadi va ularni tiklab bo'lmaydi. Hisobda qolsangiz, telefonda saqlanib turadi.
        </DialogDescription>
        <DialogFooter>
          <Button variant="destructive" onClick={() => onAnswer(true)}>
            O'chirib, chiqish
          </Button>
          <Button onClick={() => onAnswer(false)}>Hisobda qolish</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
