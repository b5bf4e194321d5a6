import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#/core/ui/Dialog'

export function ForgotPasswordDialog(props: { open: boolean; onOpenChange: (open: boolean) => void }) {
  return (
    <Dialog {...props}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Parolni unutdingizmi?</DialogTitle>
        </DialogHeader>
        <DialogDescription>
          Xodimlar paroli direktor tomonidan tiklanadi — direktorga murojaat qiling. Direktor o'z parolini unutgan bo'lsa, Volmira
          qo'llab-quvvatlash xizmatiga Dorixona ID va STIR bilan murojaat qiladi.
        </DialogDescription>
      </DialogContent>
    </Dialog>
  )
}
