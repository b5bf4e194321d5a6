import { Notice } from '#/core/ui/Notice'

const CHECK_YOUR_ENTRIES =
  "⚠️ Iltimos, barcha kiritilgan ma'lumotlarni diqqat bilan tekshiring. Xatoliklar hisob-kitob va statistikaga ta'sir qiladi."

/** Stands above the save button of forms that deal with money. */
export function FormAttentionMessage({ message = CHECK_YOUR_ENTRIES }: { message?: string }) {
  return (
    <div role="status">
      <Notice tone="warning" title={<span className="font-medium">{message}</span>} />
    </div>
  )
}
