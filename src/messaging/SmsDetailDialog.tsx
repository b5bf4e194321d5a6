import { Copy, MessageSquareText } from 'lucide-react'
import { copyText } from '#/core/clipboard'
import { formatDateTime } from '#/core/days'
import { hapticTap } from '#/core/haptics'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { notify } from '#/core/ui/toast'
import { humanizeSmsError } from './smsErrors'
import { type OutboxItem, SMS_STATUSES, smsBranch, smsContent, smsTemplateLabel } from './smsStatus'

export type SmsDetail = Pick<
  OutboxItem,
  | 'id'
  | 'channel'
  | 'template_key'
  | 'recipient_name'
  | 'recipient_phone'
  | 'rendered_body'
  | 'status'
  | 'attempts'
  | 'last_error'
  | 'variables'
  | 'sent_at'
  | 'created_at'
>

type SmsDetailDialogProps = { row: SmsDetail | null | undefined; open: boolean; onOpenChange: (open: boolean) => void }

/** One message to a client or distributor: its text, to whom it went and what became of it. */
export function SmsDetailDialog({ row, open, onOpenChange }: SmsDetailDialogProps) {
  if (!row) return null
  const text = smsContent(row)
  const branch = smsBranch(row)
  const error = humanizeSmsError(row.last_error)

  async function copy() {
    hapticTap()
    try {
      await copyText(text)
      notify.success('Matn nusxalandi')
    } catch {
      notify.error("Nusxalab bo'lmadi")
    }
  }

  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle className="wrap-anywhere">
            <MessageSquareText aria-hidden className="mr-2 inline size-5 -translate-y-0.5 text-primary" />
            {smsTemplateLabel(row.template_key)}
          </DialogTitle>
        </DialogHeader>
        <div className="flex flex-wrap items-center gap-2">
          <Badge tone={SMS_STATUSES[row.status].tone}>{SMS_STATUSES[row.status].label}</Badge>
          {branch && <Badge>{branch}</Badge>}
          <span className="text-ink-3 text-sm">{formatDateTime(row.sent_at ?? row.created_at)}</span>
        </div>
        <div>
          <p className="font-semibold wrap-anywhere">{row.recipient_name || '—'}</p>
          {row.recipient_phone && <p className="text-ink-3 text-sm">{row.recipient_phone}</p>}
        </div>
        <section>
          <h3 className="label mb-2">Yuborilgan matn</h3>
          <p className="whitespace-pre-wrap rounded-field bg-sunken p-3.5 wrap-anywhere">{text || 'Matn saqlanmagan'}</p>
        </section>
        <div className="text-ink-3 text-sm">
          <p className="flex justify-between gap-3">
            <span>{row.channel.toUpperCase()}</span>
            <span>Urinishlar: {row.attempts}</span>
          </p>
          {error && <p className="mt-1 text-destructive wrap-anywhere">Xato: {error}</p>}
        </div>
        <DialogFooter>
          <Button variant="outline" onClick={copy}>
            <Copy aria-hidden /> Matnni nusxalash
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
