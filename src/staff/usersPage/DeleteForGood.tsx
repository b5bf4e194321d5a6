import { useQueryClient } from '@tanstack/react-query'
import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { Button } from '#/core/ui/Button'
import { notify, showError } from '#/core/ui/toast'
import { refreshStaffLists } from '../staffDirectory'
import { checkUserHistory, deleteUserPermanently, describeHistory } from './accounts'

type DeleteForGoodProps = { member: { user_id: string; ism: string }; onDeleted: () => void }

/** Offers to delete an account, once it is known that no record would lose its author. */
export function DeleteForGood({ member, onDeleted }: DeleteForGoodProps) {
  const client = useQueryClient()
  const [history, setHistory] = useState<string>()
  const [isAsking, setIsAsking] = useState(false)
  const check = useSaveOnce(checkUserHistory)
  const deletion = useSaveOnce(deleteUserPermanently)

  async function readHistory() {
    const result = await check.save(member.user_id)
    if (!result) return
    if (result.ok) setHistory(describeHistory(result.counts))
    else notify.error('Xato', { description: result.error })
  }

  async function remove() {
    const result = await deletion.save(member.user_id)
    if (!result) return
    if (!result.ok) return showError("Foydalanuvchini o'chirishda xatolik")
    notify.success("O'chirildi", { description: `${member.ism} butunlay o'chirildi` })
    void refreshStaffLists(client)
    setIsAsking(false)
    onDeleted()
  }

  return (
    <section className="grid gap-3 border-t pt-4">
      <h3>Butunlay o'chirish</h3>
      <p className="text-ink-2 text-sm">
        Odatda <b>arxivlash</b> kifoya — tarix saqlanadi. Butunlay o'chirish faqat hech qanday tarixi yo'q xodim uchun.
      </p>
      {history === undefined ? (
        <Button variant="outline" busy={check.isSaving} onClick={() => void readHistory()}>
          Tarixini tekshirish
        </Button>
      ) : history ? (
        <p className="font-medium text-destructive text-sm wrap-anywhere">O'chirib bo'lmaydi — tarixi bor: {history}. Arxivlang.</p>
      ) : (
        <Button variant="destructive" onClick={() => setIsAsking(true)}>
          <Trash2 aria-hidden />
          O'chirish
        </Button>
      )}
      <AlertDialog
        open={isAsking}
        onOpenChange={setIsAsking}
        title={`${member.ism} — butunlay o'chirilsinmi?`}
        description="Foydalanuvchi va uning kirish huquqi o'chadi. Bu amalni qaytarib bo'lmaydi."
        cancelLabel="Bekor"
        confirmLabel="O'chirish"
        destructive
        busy={deletion.isSaving}
        onConfirm={() => void remove()}
      />
    </section>
  )
}
