import { Copy, MessageCircle, MessageSquareText, Send } from 'lucide-react'
import { useState } from 'react'
import { copyText } from '#/core/clipboard'
import { hapticTap } from '#/core/haptics'
import { formatUzPhone } from '#/core/phone'
import { Button, buttonClasses } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Textarea } from '#/core/ui/form/Textarea'
import { TabPanel, Tabs } from '#/core/ui/Tabs'
import { notify } from '#/core/ui/toast'
import { openExternal } from '#/device/openExternal'
import { normalizeUzPhone } from '../clientDebts'
import { AttachmentShareSteps } from './AttachmentShareSteps'
import { buildClientDebtText, buildInternalDebtText, chatLinks, type DebtShareTarget, type ShareTab } from './shareTexts'

type DebtShareDialogProps = { target: DebtShareTarget | undefined; onOpenChange: (open: boolean) => void }

const TABS = [
  { value: 'client', label: 'Mijozga' },
  { value: 'internal', label: 'Ichki (xodimga)' },
] as const

/** Reminds a client of his debt, or tells a colleague about it, through the phone's own messengers. Open while there is a target. */
export function DebtShareDialog({ target, onOpenChange }: DebtShareDialogProps) {
  if (!target) return null
  return (
    <Dialog open onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle className="wrap-anywhere">Ulashish — {target.client.clientName}</DialogTitle>
        </DialogHeader>
        <ShareTabs target={target} />
      </DialogContent>
    </Dialog>
  )
}

function ShareTabs({ target }: { target: DebtShareTarget }) {
  const { client, internal, photoPath, voicePath, defaultTab } = target
  const [tab, setTab] = useState<ShareTab>(defaultTab)
  const [text, setText] = useState(() => buildClientDebtText({ ...client, hasPhoto: Boolean(photoPath), hasVoice: Boolean(voicePath) }))
  const internalText = buildInternalDebtText(internal)
  const attachments = { name: client.clientName, photoPath, voicePath }

  return (
    <Tabs label="Kimga" value={tab} onChange={setTab} tabs={TABS}>
      <TabPanel value="client" className="grid gap-3">
        <Textarea aria-label="Mijozga matn" rows={9} value={text} onChange={(event) => setText(event.target.value)} />
        {(photoPath || voicePath) && (
          <>
            <p className="text-ink-2 text-sm">Rasm va ovoz bilan (Telegram, WhatsApp va boshqalar):</p>
            <AttachmentShareSteps text={text} {...attachments} />
            <p className="text-ink-2 text-sm">Yoki faqat matn:</p>
          </>
        )}
        <Messengers phone={client.phone} text={text} />
        <CopyButton text={text} />
      </TabPanel>
      <TabPanel value="internal" className="grid gap-3">
        <pre className="whitespace-pre-wrap rounded-field bg-sunken p-3.5 font-mono text-sm wrap-anywhere">{internalText}</pre>
        <AttachmentShareSteps text={internalText} {...attachments} />
        <CopyButton text={internalText} />
      </TabPanel>
    </Tabs>
  )
}

function Messengers({ phone, text }: { phone: string | null; text: string }) {
  const number = normalizeUzPhone(phone)
  const links = number ? chatLinks(number, text) : undefined
  const hasLinks = links !== undefined
  const look = buttonClasses({ variant: 'outline', size: 'small' }, 'px-2')

  async function openTelegram() {
    hapticTap()
    try {
      await copyText(text) // its link carries no text
    } catch {
      return
    }
    notify.success('Matn nusxalandi', { description: 'Telegram chatiga joylang (bosib turing → Joylash)' })
    openExternal(links?.telegram)
  }

  return (
    <>
      {formatUzPhone(phone) && <p className="text-ink-2 text-sm">Mijoz raqami: {formatUzPhone(phone)}</p>}
      {!hasLinks && (
        <p className="font-medium text-sm text-warning">Mijozning telefon raqami yo'q — SMS/WhatsApp/Telegram tugmalari ishlamaydi.</p>
      )}
      <div className="flex flex-wrap gap-2 *:grow">
        {hasLinks ? (
          <a href={links.sms} onClick={hapticTap} className={look}>
            <MessageSquareText aria-hidden /> SMS
          </a>
        ) : (
          <button type="button" disabled className={look}>
            <MessageSquareText aria-hidden /> SMS
          </button>
        )}
        <button
          type="button"
          disabled={!hasLinks}
          className={look}
          onClick={() => {
            hapticTap()
            openExternal(links?.whatsApp)
          }}
        >
          <MessageCircle aria-hidden /> WhatsApp
        </button>
        <button type="button" disabled={!hasLinks} className={look} onClick={openTelegram}>
          <Send aria-hidden /> Telegram
        </button>
      </div>
    </>
  )
}

function CopyButton({ text }: { text: string }) {
  async function copy() {
    hapticTap()
    await copyText(text).then(
      () => notify.success('Nusxalandi'),
      () => undefined,
    )
  }
  return (
    <Button variant="quiet" onClick={copy}>
      <Copy aria-hidden /> Nusxalash
    </Button>
  )
}
