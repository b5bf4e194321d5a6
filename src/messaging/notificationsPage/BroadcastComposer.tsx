/*
 * Lets the director write a message, choose who gets it and send it after confirming. The chosen
 * audience is reduced to the form the backend calls take, and the same object serves both the
 * count of recipients and the sending. That count arrives with a delay through `useRecipients`,
 * and the send button stays disabled until it is above zero. The button merely opens the dialog;
 * confirming there runs `send`, which clears the form only on success.
 */
import { useQuery } from '@tanstack/react-query'
import { Bell, Send } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { getPharmacyName } from '#/core/session/pharmacy'
import { ActionBar } from '#/core/ui/ActionBar'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Chip } from '#/core/ui/Chip'
import { classes } from '#/core/ui/classes'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { Textarea } from '#/core/ui/form/Textarea'
import { notify } from '#/core/ui/toast'
import { type AudienceChoice, AudiencePicker } from './broadcasts/AudiencePicker'
import {
  type Audience,
  type Broadcast,
  isAudienceChosen,
  isComplete,
  MESSAGE_LIMIT,
  recipientsQuery,
  sendBroadcast,
  TITLE_LIMIT,
} from './broadcasts/broadcasts'

/**
 * Also serves as the type of the form through `typeof`. The cast widens `importance` to its full
 * union; otherwise 'high' could not be set.
 */
const EMPTY = { title: '', message: '', importance: 'normal' as Broadcast['importance'], link: '' }
const IMPORTANCES = [
  { value: 'normal', label: 'Oddiy' },
  { value: 'high', label: 'Muhim' },
] as const

/**
 * Sorted so that the same people picked in another order give the same audience, and with it the
 * same string in `useRecipients`. The spread makes a copy first, because `sort` would otherwise
 * reorder the array held in state. For 'all' the ids are left out even if some are still in the
 * choice.
 */
const audienceOf = ({ type, branches, users }: AudienceChoice): Audience => ({
  audience_type: type,
  audience_ids: type === 'all' ? [] : [...(type === 'branches' ? branches : users)].sort(),
})

/** The director writes to many at once. */
export function BroadcastComposer({ onSent }: { onSent: () => void }) {
  const [choice, setChoice] = useState<AudienceChoice>({ type: 'all', branches: [], users: [] })
  const [form, setForm] = useState(EMPTY)
  const [isAsking, setIsAsking] = useState(false)
  const { save, isSaving } = useSaveOnce(sendBroadcast, { name: 'broadcast', about: 'itself' })
  // Builds on the form of the current render, so fields that change together belong in one call: a
  // second call in the same event would overwrite the first.
  const change = (part: Partial<typeof EMPTY>) => setForm({ ...form, ...part })

  const audience = audienceOf(choice)
  const preview = useRecipients(audience)
  // Counts as 0 while the number is unknown or could not be read, which keeps the button disabled
  // in those cases too.
  const recipients = preview.data?.recipients ?? 0
  const { title, message, importance, link } = form

  async function send() {
    // Texts go out trimmed, and a link of nothing but spaces is sent as null.
    const result = await save({ title: title.trim(), message: message.trim(), importance, link: link.trim() || null, ...audience })
    // `save` may come back without a result. Nothing is announced then, and the form and dialog
    // stay as they are.
    if (!result) return
    // On a failure the dialog stays open and the text is kept, so it can be confirmed again.
    if (!result.ok) return notify.error(result.error)
    notify.success(`Yuborildi: ${result.recipients} ta xodimga`)
    // The audience is not reset, so a second message goes to the same people unless the choice is
    // changed.
    setForm(EMPTY)
    setIsAsking(false)
    onSent()
  }

  return (
    <div className="grid grid-cols-1 gap-3">
      <AudiencePicker choice={choice} onChange={setChoice} />
      <Card className="grid grid-cols-1 gap-4">
        <Counted length={title.length} limit={TITLE_LIMIT}>
          <Field label="Sarlavha">
            <Input
              maxLength={TITLE_LIMIT}
              placeholder="Masalan: Ertangi yig'ilish"
              value={title}
              onChange={(event) => change({ title: event.target.value })}
            />
          </Field>
        </Counted>
        <Counted length={message.length} limit={MESSAGE_LIMIT}>
          <Field label="Matn">
            <Textarea
              rows={4}
              maxLength={MESSAGE_LIMIT}
              placeholder="Xabar matni…"
              value={message}
              onChange={(event) => change({ message: event.target.value })}
            />
          </Field>
        </Counted>
        <fieldset aria-label="Muhimligi" className="-my-1 flex gap-2">
          {IMPORTANCES.map(({ value, label }) => (
            <Chip key={value} chosen={importance === value} onClick={() => change({ importance: value })}>
              {label}
            </Chip>
          ))}
        </fieldset>
        <Field label="Havola (ixtiyoriy)">
          <Input
            inputMode="url"
            autoCapitalize="none"
            placeholder="/daily-report yoki https://…"
            value={link}
            onChange={(event) => change({ link: event.target.value })}
          />
        </Field>
      </Card>
      <section className="grid grid-cols-1 gap-2">
        <h2 className="text-ink-3 text-sm">Ko'rinishi</h2>
        <Preview {...form} />
        <Recipients preview={preview} />
      </section>
      <ActionBar>
        <Button busy={isSaving} disabled={!isComplete({ ...form, ...audience }) || recipients === 0} onClick={() => setIsAsking(true)}>
          <Send aria-hidden /> Yuborish
        </Button>
      </ActionBar>
      <AlertDialog
        open={isAsking}
        onOpenChange={setIsAsking}
        title="Xabarni yuborasizmi?"
        description={`«${title}» — ${recipients} ta xodimga yuboriladi. Bu amalni bekor qilib bo'lmaydi.`}
        confirmLabel="Yuborish"
        busy={isSaving}
        onConfirm={() => void send()}
      />
    </div>
  )
}

const PAUSE_MS = 350

/** How many the message reaches, asked when the choice has stood still for a moment. */
function useRecipients(audience: Audience) {
  // `audience` is a new object on every render, so the effect depends on its string instead. With
  // the object as dependency, each letter typed into the form would start the wait again.
  const choice = JSON.stringify(audience)
  const [settled, setSettled] = useState('')
  useEffect(() => {
    // The timer carries the choice it was started for and hands it to `setSettled` when the pause
    // is over.
    const timer = setTimeout(setSettled, PAUSE_MS, choice)
    return () => {
      // A change within 350 ms cancels the pending timer, so ticking three branches in quick
      // succession asks once, for all three.
      clearTimeout(timer)
      // Without this, going from one choice to another and straight back would find the first
      // still settled and skip the wait.
      setSettled('')
    }
  }, [choice])
  // On the render right after a change `settled` still holds the old choice, so the comparison
  // turns the query off at once, before the effect has run. An audience with nobody picked is not
  // asked about at all.
  return useQuery({ ...recipientsQuery(audience), enabled: settled === choice && isAudienceChosen(audience) })
}

function Recipients({ preview }: { preview: ReturnType<typeof useRecipients> }) {
  const { data, isError, isFetching, refetch } = preview
  // Data is looked at before the error: a count that was read once stays on screen even if reading
  // it again fails.
  if (data) {
    return (
      <p className="text-ink-2 text-sm">
        {data.recipients} ta xodimga yuboriladi (shundan {data.with_push} tasi telefonida push oladi, qolganlariga faqat ilova ichida)
      </p>
    )
  }
  // Covers the pause before the query starts as well as the request itself, since neither has data
  // or an error.
  if (!isError) return <p className="text-ink-2 text-sm">Qabul qiluvchilar hisoblanmoqda…</p>
  return (
    <div role="alert" className="flex flex-wrap items-center gap-x-3 text-destructive text-sm">
      Qabul qiluvchilar sonini bilib bo'lmadi
      <Button variant="quiet" size="small" busy={isFetching} onClick={() => void refetch()}>
        Qayta urinish
      </Button>
    </div>
  )
}

/** A field with its length at the other end of the label. */
function Counted({ length, limit, children }: { length: number; limit: number; children: React.ReactNode }) {
  // `length` is that of the text as typed, before trimming. It counts UTF-16 units just as
  // `maxLength` does, so an emoji may take two in both. The number is placed over the top right
  // corner and takes no room from the field.
  return (
    <div className="relative">
      {children}
      <span className={classes('absolute top-0 right-0 text-sm/none', length > limit ? 'font-semibold text-destructive' : 'text-ink-3')}>
        {length}/{limit}
      </span>
    </div>
  )
}

/**
 * Takes the whole form but leaves the link out of the picture. Line breaks of the message are
 * kept, and after three lines it is cut off; this concerns the preview alone, as the full text is
 * sent. Sample words stand in while a field is blank.
 */
function Preview({ title, message, importance }: typeof EMPTY) {
  return (
    <Card className="flex items-start gap-3">
      <span aria-hidden className="tone-primary grid size-10 shrink-0 place-items-center rounded-full">
        <Bell className="size-5" />
      </span>
      <div className="min-w-0 flex-1 wrap-anywhere">
        <p className="flex flex-wrap items-center justify-between gap-x-2 text-ink-3 text-xs">
          {getPharmacyName()} · hozir
          {importance === 'high' && <Badge tone="destructive">Muhim</Badge>}
        </p>
        <p className="font-semibold">{title || 'Sarlavha'}</p>
        <p className="line-clamp-3 whitespace-pre-line text-ink-2 text-sm">{message || 'Xabar matni'}</p>
      </div>
    </Card>
  )
}
