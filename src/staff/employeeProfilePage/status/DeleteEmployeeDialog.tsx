import { useState } from 'react'
import { callFunction } from '#/core/backend/callFunction'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Input } from '#/core/ui/form/Input'
import { notify, showError } from '#/core/ui/toast'
import { OpenWages } from '#/payroll/OpenWages'

const WORD = 'DELETE'

type DeleteEmployeeDialogProps = {
  person: { user_id: string; ism: string; branch_id: string | null }
  onClose: () => void
  onChanged: () => void
}

/** Asks three times, the last time for a word: nothing brings the account back. */
export function DeleteEmployeeDialog({ person, onClose, onChanged }: DeleteEmployeeDialogProps) {
  const [step, setStep] = useState(0)
  const [word, setWord] = useState('')
  const { save, isSaving } = useSaveOnce((user_id: string) => callFunction('delete-user', { user_id }))
  const steps = [
    { title: "Xodimni o'chirmoqchimisiz?", text: `${person.ism} — tizimdan butunlay o'chiriladi.`, next: 'Davom etish' },
    {
      title: "Qaytib tiklab bo'lmaydi",
      text: "Bu amal qaytarib bo'lmaydigan tarzda barcha auth va profil ma'lumotlarini o'chiradi. Faqat tarix (qarz, savdo, xarajat) saqlanadi.",
      next: 'Tushundim',
    },
    { title: 'Yakuniy tasdiq', text: 'Tasdiqlash uchun aynan DELETE deb yozing.', next: "O'chirish" },
  ]
  const { title, text, next } = steps[step] ?? { title: '', text: '', next: '' }
  const isLast = step === steps.length - 1

  async function remove() {
    const result = await save(person.user_id)
    if (!result) return
    if (result.ok) {
      notify.success("O'chirildi", { description: `${person.ism} tizimdan butunlay o'chirildi` })
      onClose()
    } else showError(result.error)
    onChanged()
  }

  return (
    <Dialog open onOpenChange={() => !isSaving && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle className="text-destructive">{title}</DialogTitle>
          <DialogDescription>{text}</DialogDescription>
        </DialogHeader>
        {step === 0 && <OpenWages userId={person.user_id} branchId={person.branch_id} />}
        {isLast && (
          <Input
            autoFocus
            aria-label={text}
            placeholder={WORD}
            autoCapitalize="characters"
            autoComplete="off"
            className="font-mono"
            value={word}
            disabled={isSaving}
            onChange={(event) => setWord(event.target.value)}
          />
        )}
        <DialogFooter>
          <Button variant="outline" disabled={isSaving} onClick={onClose}>
            Bekor qilish
          </Button>
          <Button
            variant="destructive"
            disabled={isLast && word !== WORD}
            busy={isSaving}
            onClick={() => (isLast ? void remove() : setStep(step + 1))}
          >
            {next}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
