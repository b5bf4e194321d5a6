/*
 * Lists the messages of one channel by period, narrows them with filters and sends them again. The
 * channel and the status decide which rows are fetched, while branch, type and search text narrow
 * the fetched rows in memory. What is left is split into periods, of which at most one is open. A
 * resend runs through a shared save hook that reports the outcome in a toast and then invalidates
 * the outbox queries, so that the rows on screen follow the backend.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { ChevronDown, MessageSquareText, RefreshCw, Send } from 'lucide-react'
import { useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { formatDateTime } from '#/core/days'
import { hapticTap } from '#/core/haptics'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { searchFor } from '#/core/textSearch'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { FilterChips } from '#/core/ui/FilterChips'
import { Loaded } from '#/core/ui/Loaded'
import { SearchField } from '#/core/ui/SearchField'
import { Segmented } from '#/core/ui/Segmented'
import { ShowMoreButton } from '#/core/ui/ShowMoreButton'
import { notify } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { SmsDetailDialog } from '../SmsDetailDialog'
import { humanizeSmsError } from '../smsErrors'
import { type OutboxItem, SMS_STATUSES, smsBranch, smsTemplateLabel } from '../smsStatus'
import { isInSmsPeriod, SMS_HISTORY_PERIODS, SMS_TEMPLATE_TYPE_FILTERS } from '../smsText'
import { type Channel, outboxQuery, resendFailed, resendMessage, type StatusFilter } from './outbox'

const CHANNELS = [
  { value: 'sms', label: 'SMS' },
  { value: 'push', label: 'Push' },
] as const
/**
 * The labels come from the same table as the badges on the messages, so a chip and a badge name a
 * status alike. 'all' is no status of a message and needs its own label.
 */
const STATUSES = (['all', 'queued', 'sent', 'failed'] as const).map((value) => ({
  value,
  label: value === 'all' ? 'Hammasi' : SMS_STATUSES[value].label,
}))
const TYPES = SMS_TEMPLATE_TYPE_FILTERS.map(({ key, label }) => ({ value: key, label }))

/** All of them at once would hold up a slow phone. */
const STEP = 20

/** The newest messages of a channel. All filters but that of the status work on what was read. */
export function NotificationHistory() {
  // Together with the status this forms the query key, so each pair of channel and status has its
  // own cached list.
  const [channel, setChannel] = useState<Channel>('sms')
  const [status, setStatus] = useState<StatusFilter>('all')
  const [branch, setBranch] = useState('all')
  const [type, setType] = useState<(typeof TYPES)[number]['value']>('all')
  const [search, setSearch] = useState('')
  // Counts rows of the open period. With 45 rows, 20 are shown and 25 remain; one press makes it
  // 40 with 5 remaining, and the next makes it 60, which hides the button.
  const [limit, setLimit] = useState(STEP)
  const [openPeriod, setOpenPeriod] = useState<string | null>('today')
  // Kept apart from `isShown`, so the dialog still has its row to show while it closes.
  const [shown, setShown] = useState<OutboxItem>()
  const [isShown, setIsShown] = useState(false)
  const query = useQuery(outboxQuery(channel, status))
  const { resend, resendAll, resent, isSending } = useResend(channel)

  // Where the lookup gives no test, every row passes, so the list is not emptied by it.
  const matchesType = SMS_TEMPLATE_TYPE_FILTERS.find(({ key }) => key === type)?.matches ?? (() => true)
  const isFound = searchFor(search)
  // The chosen one stays in sight where it has no messages.
  const branches = [...new Set([...(query.data ?? []).map(smsBranch), branch])].filter((name) => name && name !== 'all')
  // A row must pass all three tests. Since they run after the fetch, they search only the rows
  // that were read: if 12 of 200 belong to a branch, choosing it shows 12, even where older ones
  // exist in the backend. Before the first answer the list is empty, and the heading shows a dash
  // instead of a count of 0.
  const filtered = (query.data ?? []).filter(
    (row) =>
      (branch === 'all' || smsBranch(row) === branch) && matchesType(row.related_type) && isFound(row.recipient_name, row.recipient_phone),
  )
  const word = channel === 'sms' ? 'SMS' : 'push'
  // One value for the whole render, so that every period judges its rows against the same day.
  const today = useToday()

  return (
    <div className="grid min-w-0 gap-3">
      <div className="flex items-center justify-between gap-3">
        <h3 className="text-base">
          {channel === 'sms' ? 'SMS' : 'Push'} tarixi (oxirgi 200) — {query.data ? filtered.length : '—'} ta
        </h3>
        <Button variant="outline" size="icon" aria-label="Yangilash" disabled={query.isFetching} onClick={() => void query.refetch()}>
          <RefreshCw aria-hidden />
        </Button>
      </div>
      <div className="rounded-xl bg-sunken">
        <Segmented
          label="Kanal"
          value={channel}
          onChange={(next) => {
            hapticTap()
            // Only the channel changes. Status, branch, type, search text and row limit carry
            // over, so a branch chosen for one channel may have no messages in the other.
            setChannel(next)
          }}
          options={CHANNELS}
        />
      </div>
      <FilterChips label="Holat" value={status} onChange={setStatus} options={STATUSES} />
      <FilterChips label="Tur" value={type} onChange={setType} options={TYPES} />
      <FilterChips
        label="Filial"
        value={branch}
        onChange={setBranch}
        options={[{ value: 'all', label: 'Barcha filiallar' }, ...branches.map((name) => ({ value: name, label: name }))]}
      />
      <SearchField value={search} onChange={setSearch} placeholder="Ism yoki telefon bo'yicha qidirish…" />
      <Button variant="outline" size="small" busy={isSending && resent === 'all'} disabled={isSending} onClick={resendAll}>
        Barcha muvaffaqiyatsiz {word}'larni qayta yuborish
      </Button>
      <Loaded query={query} failedTitle={toFriendlyError(query.error)}>
        {() =>
          SMS_HISTORY_PERIODS.map((period) => {
            // Worked out for closed periods too, because each header shows its count.
            const rows = filtered.filter((row) => isInSmsPeriod(period, row.created_at, today))
            const isOpen = openPeriod === period.key
            return (
              <Card key={period.key} className="p-0">
                <button
                  type="button"
                  aria-expanded={isOpen}
                  className="flex min-h-13 w-full items-center gap-2 px-4 py-2.5 text-left"
                  onClick={() => {
                    hapticTap()
                    // A single key holds the open period, so opening one closes the other, and
                    // null closes them all.
                    setOpenPeriod(isOpen ? null : period.key)
                    // The limit is shared by all periods. Without this reset, one opened after
                    // another had grown to 60 rows would start with 60 as well.
                    setLimit(STEP)
                  }}
                >
                  <ChevronDown
                    aria-hidden
                    className={classes('size-5 shrink-0 text-ink-3 transition-transform', !isOpen && '-rotate-90')}
                  />
                  <span className="flex-1 font-semibold">{period.label}</span>
                  <span className="text-ink-3 text-sm">{rows.length} ta</span>
                </button>
                {isOpen && (
                  <div className="border-t">
                    {rows.length === 0 && <p className="px-4 py-6 text-center text-ink-3">SMS yo'q</p>}
                    {rows.slice(0, limit).map((row) => (
                      <Message
                        key={row.id}
                        row={row}
                        isResending={isSending && resent === row.id}
                        isSending={isSending}
                        onResend={() => resend(row)}
                        onOpen={() => {
                          hapticTap()
                          // This keeps the row as it was when opened; a later refetch does not
                          // change what the dialog is given.
                          setShown(row)
                          setIsShown(true)
                        }}
                      />
                    ))}
                    {rows.length > limit && (
                      <div className="grid border-t p-3">
                        <ShowMoreButton remaining={rows.length - limit} step={STEP} onClick={() => setLimit(limit + STEP)} />
                      </div>
                    )}
                  </div>
                )}
              </Card>
            )
          })
        }
      </Loaded>
      <SmsDetailDialog row={shown} open={isShown} onOpenChange={setIsShown} />
    </div>
  )
}

/** `resent` names the message that is on its way, or all of them. */
function useResend(channel: Channel) {
  const client = useQueryClient()
  // Not cleared when the sending ends, so it means something only together with `isSending`; the
  // buttons check both before they show progress.
  const [resent, setResent] = useState<string>()
  // Takes the sending as a function that resolves to the text of the success toast, so single and
  // bulk resends share one `isSaving`. Afterwards a key such as ['notifications', 'outbox', 'sms',
  // 'all'] is cut to its first two parts, which match the lists of both channels, every status and
  // the counts as well.
  const { save, isSaving } = useSaveOnce(async (send: () => Promise<string>) => {
    try {
      // The toast waits for the sending: if `send` throws, no success is shown and the catch below
      // reports the error instead.
      notify.success(await send())
      return { ok: true }
    } catch (error) {
      notify.error(`Xatolik: ${toFriendlyError(error, "noma'lum")}`)
      return { ok: false }
    } finally {
      // Also after a failure: the message may have gone out meanwhile.
      void client.invalidateQueries({ queryKey: outboxQuery(channel, 'all').queryKey.slice(0, 2) })
    }
  })

  function resend(row: OutboxItem) {
    // Set before the save starts, so that the spinner appears on this row and not on the one sent
    // last.
    setResent(row.id)
    void save(async () => {
      // Throws when the message is no longer failed or queued in the backend, and the user then
      // reads that reason in the error toast.
      await resendMessage(row)
      return "Qayta yuborishga jo'natildi"
    })
  }
  function resendAll() {
    setResent('all')
    // The filters on screen play no part here, only the channel does. The number in the toast is
    // how many failed messages were put back in the queue, not how many were processed.
    void save(async () => `${await resendFailed(channel)} ta ${channel === 'sms' ? 'SMS' : 'push'} qayta yuborishga jo'natildi`)
  }
  return { resend, resendAll, resent, isSending: isSaving }
}

/**
 * `isResending` is about this row and shows the spinner, while `isSending` is about any resend and
 * disables the button on every row.
 */
type MessageProps = { row: OutboxItem; isResending: boolean; isSending: boolean; onResend: () => void; onOpen: () => void }

/**
 * The resend button appears for failed and queued messages alone, the same two statuses that
 * `resendMessage` accepts in its update.
 */
function Message({ row, isResending, isSending, onResend, onOpen }: MessageProps) {
  const error = humanizeSmsError(row.last_error)
  return (
    <div className="border-t px-4 py-3 first:border-t-0">
      <div className="flex items-start justify-between gap-3">
        <div className="min-w-0">
          <p className="font-semibold wrap-anywhere">{row.recipient_name || '—'}</p>
          <p className="text-ink-3 text-sm">{row.recipient_phone || '—'}</p>
        </div>
        <Badge tone={SMS_STATUSES[row.status].tone}>{SMS_STATUSES[row.status].label}</Badge>
      </div>
      <p className="mt-1 text-ink-3 text-sm wrap-anywhere">
        {smsBranch(row) || '—'} · <span className="amount">{formatDateTime(row.created_at)}</span> · {smsTemplateLabel(row.template_key)}
      </p>
      {error && <p className="mt-1 line-clamp-2 text-destructive text-sm">Sabab: {error}</p>}
      <div className="-mx-2 flex flex-wrap gap-x-2">
        <Button variant="link" size="small" onClick={onOpen}>
          <MessageSquareText aria-hidden /> Matn
        </Button>
        {(row.status === 'failed' || row.status === 'queued') && (
          <Button variant="link" size="small" busy={isResending} disabled={isSending} onClick={onResend}>
            <Send aria-hidden /> Yuborish
          </Button>
        )}
      </div>
    </div>
  )
}
