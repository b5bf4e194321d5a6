import { AlertDialog } from '#/core/ui/AlertDialog'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogClose, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { useLastShown } from '#/core/ui/useLastShown'
import { formatFileSize, parseReleaseNotes } from '#/device/releases'
import { closeNews, closeQuestion, download, install, sendAndInstall, type UpdateOffer } from './updateOffer'
import { openInstallSettings } from './updater'

const MOST_NOTES = 6

/** What has to be settled on the way to an installation, and what it has brought. */
export function UpdateDialogs({ offer }: { offer: UpdateOffer }) {
  const { question, release, unsent, isSending, isSendingStuck } = offer
  return (
    <>
      <AlertDialog
        open={question === 'mobile data'}
        onOpenChange={closeQuestion}
        title="Mobil internet orqali yuklash"
        description={`Yangilanish hajmi: ${formatFileSize(release?.apk_size_bytes)}. Mobil internet trafigi sarflanadi.`}
        confirmLabel="Yuklash"
        onConfirm={() => void download()}
      />
      <AlertDialog
        open={question === 'install permission'}
        onOpenChange={closeQuestion}
        title="Bir martalik ruxsat"
        description="Android xavfsizlik uchun bir marta ruxsat so'raydi. Ochilgan oynada «Ushbu manbadan ruxsat berish»ni yoqing, so'ng ilovaga qaytib «O'rnatish»ni yana bosing. O'rnatishni tizim oynasida o'zingiz tasdiqlaysiz — jimgina o'rnatish Androidda mumkin emas."
        cancelLabel="Keyinroq"
        confirmLabel="Sozlamalarni ochish"
        onConfirm={() => {
          closeQuestion()
          openInstallSettings().catch(() => {})
        }}
      />
      <AlertDialog
        open={question === 'unsent records'}
        onOpenChange={closeQuestion}
        title="Avval ma'lumotlar yuborilsin"
        description={`${unsent} ta yozuv hali serverga yuborilmagan. Yangilashdan oldin ularni yuboring.`}
        confirmLabel="Hozir yuborish"
        busy={isSending}
        // A record that the backend does not take must not keep the update back: it stays on the phone.
        otherAnswer={
          isSendingStuck && (
            <Button variant="outline" disabled={isSending} onClick={() => void install()}>
              O'rnatish
            </Button>
          )
        }
        onConfirm={() => void sendAndInstall()}
      />
      <NewsDialog news={offer.news} />
    </>
  )
}

function NewsDialog({ news }: Pick<UpdateOffer, 'news'>) {
  const shown = useLastShown(news)
  return (
    <Dialog open={news !== null} onOpenChange={closeNews}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Yangilandi: v{shown?.version_name}</DialogTitle>
          <DialogDescription>Nimalar yangi:</DialogDescription>
        </DialogHeader>
        <ReleaseNotes text={shown?.release_notes} most={MOST_NOTES} />
        <DialogFooter>
          <DialogClose asChild>
            <Button>Tushunarli</Button>
          </DialogClose>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

export function ReleaseNotes({ text, most }: { text?: string | null; most?: number }) {
  const notes = new Set(parseReleaseNotes(text))
  return (
    <ul className="grid gap-1.5">
      {[...notes].slice(0, most).map((note) => (
        <li key={note} className="wrap-anywhere">
          • {note}
        </li>
      ))}
    </ul>
  )
}
