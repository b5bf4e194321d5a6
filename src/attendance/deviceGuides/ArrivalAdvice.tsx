import { AlertDialog } from '#/core/ui/AlertDialog'
import { toast } from '#/core/ui/toast'
import { getAttendanceMode } from '../attendanceMode'
import { openAppSettings } from '../locationAccuracy'

/** After "Keldim": what the phone still lacks to follow the shift. */
export function ArrivalAdvice({ lines, onClose }: { lines: readonly string[]; onClose: () => void }) {
  async function openSettings() {
    onClose()
    if (!(await openAppSettings())) toast({ title: 'Sozlamalarni qo‘lda oching', description: 'Sozlamalar → Ilovalar → Volmira' })
  }
  return (
    <AlertDialog
      open={lines.length > 0 && getAttendanceMode() === 'strict'}
      onOpenChange={onClose}
      title="Davomat uchun tavsiya"
      description={[
        "Davomat to'g'ri ishlashi uchun: Sozlamalar → Ilovalar → Volmira → Ruxsatlar → Joylashuv → «Har doim ruxsat berish» va «Aniq joylashuv»",
        ...lines,
        "Batareya cheklovini o'chirish ixtiyoriy. Keldim allaqachon saqlandi.",
      ].map((line) => (
        <span key={line} className="mt-2 block">
          {line}
        </span>
      ))}
      cancelLabel="Keyinroq"
      confirmLabel="Sozlamalarni ochish"
      onConfirm={() => void openSettings()}
    />
  )
}
