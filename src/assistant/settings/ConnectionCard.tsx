/*
 * Shows how the server's OpenAI key is doing and lets the user enter, replace, test or remove it.
 * The key's state comes in as `status`, and every action goes through the shared `run`, whose
 * answer becomes the next `status`; the card itself remembers only whether the form or the removal
 * question is open. While the form is open it takes the place of the buttons. Which buttons appear
 * depends on `source`: testing needs some key, removal one that was entered in the app.
 */
import { useState } from 'react'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Disclosure } from '#/core/ui/Disclosure'
import { notify } from '#/core/ui/toast'
import { openExternal } from '#/device/openExternal'
import { type AiStatus, formatAiDateTime, keyStatus } from './aiSettings'
import { KeyForm } from './KeyForm'
import type { AiSettings } from './useAiSettings'

const KEYS_PAGE = 'https://platform.openai.com/api-keys'

/**
 * Here `status` is required, unlike in the hook, where it is undefined until the first answer: the
 * parent has to wait for it before rendering this card.
 */
type ConnectionCardProps = Pick<AiSettings, 'running' | 'run'> & { status: AiStatus }

/** The key with which the server asks the language model. */
export function ConnectionCard({ status, running, run }: ConnectionCardProps) {
  const [isFormOpen, setIsFormOpen] = useState(false)
  // Removal takes two presses: the first only sets this and swaps the button for the question, the
  // second calls `remove`.
  const [isDeleting, setIsDeleting] = useState(false)
  // True for a key set up on the server as well, which can be tested and replaced here but gets no
  // removal button.
  const hasKey = status.source !== 'none'

  async function test() {
    const answer = await run({ action: 'test' })
    // Nothing comes back when the request failed, which `run` has already reported, or when
    // another action was still running. A second message here would be wrong in both cases.
    if (!answer) return
    // A request that succeeded may still carry a failed test. An answer without any `test` also
    // ends in the error message.
    if (answer.test?.status === 'ok') notify.success('Ulanish ishlayapti')
    else notify.error(answer.test?.message || 'Ishlamayapti')
  }

  async function remove() {
    // After a failure the question stays open, so that one press tries again.
    if (!(await run({ action: 'remove_key' }))) return
    setIsDeleting(false)
    notify.success("Kalit o'chirildi")
  }

  return (
    <>
      <KeyState status={status} />
      {isFormOpen ? (
        <KeyForm running={running} run={run} onClose={() => setIsFormOpen(false)} />
      ) : (
        <div className="flex flex-wrap gap-2">
          <Button
            variant={hasKey ? 'outline' : 'primary'}
            size="small"
            onClick={() => {
              // Otherwise a removal question left open would be waiting, one press from deletion,
              // when the form closes.
              setIsDeleting(false)
              setIsFormOpen(true)
            }}
          >
            {hasKey ? 'Kalitni almashtirish' : 'Kalit kiritish'}
          </Button>
          {hasKey && (
            <Button variant="quiet" size="small" busy={running === 'test'} disabled={Boolean(running)} onClick={test}>
              Tekshirish
            </Button>
          )}
          {status.source === 'app' &&
            (isDeleting ? (
              <Button variant="destructive" size="small" busy={running === 'remove_key'} disabled={Boolean(running)} onClick={remove}>
                Rostdan o'chirilsinmi?
              </Button>
            ) : (
              <Button variant="outline" size="small" className="text-destructive" onClick={() => setIsDeleting(true)}>
                O'chirish
              </Button>
            ))}
        </div>
      )}
      <Disclosure title="Kalitni qanday olaman?">
        <ol className="grid list-decimal gap-2 pl-5">
          <li>OpenAI sahifasiga kiring (Google hisobingiz bilan ham bo'ladi).</li>
          <li>
            <b>Billing</b> bo'limida hisobni 5–10 dollarga to'ldiring.
          </li>
          <li>
            <b>API keys → Create new secret key</b> bosing, kalitni nusxalab shu yerga qo'ying.
          </li>
        </ol>
        <Button variant="quiet" size="small" className="mt-3" onClick={() => openExternal(KEYS_PAGE)}>
          OpenAI sahifasini ochish
        </Button>
      </Disclosure>
    </>
  )
}

/**
 * Combines two separate facts: `status` picks the label, colour and icon, `source` picks the text
 * about the key. The server's own message is shown only while the status is not "ok".
 */
function KeyState({ status }: { status: AiStatus }) {
  const { label, tone, icon: Icon } = keyStatus(status.status)
  // Only read when there is a key, so every source but "app" can count as the server here.
  const place = status.source === 'app' ? 'ilovada saqlangan' : 'serverda (eski usul)'
  return (
    <div className={classes('flex items-start gap-3 rounded-field p-3.5', `tone-${tone}`)}>
      <Icon aria-hidden className="mt-px size-5 shrink-0" />
      <div className="min-w-0 text-sm wrap-anywhere">
        <p className="font-semibold text-base">{label}</p>
        {status.source === 'none' ? (
          <p>OpenAI kaliti kiritilmagan. Ovozli savollar va murakkab savollar ishlamaydi.</p>
        ) : (
          <p>
            Kalit: sk-…{status.last4 || '????'} · {place}
          </p>
        )}
        {status.status !== 'ok' && status.status_message && <p>{status.status_message}</p>}
        <p>Oxirgi tekshiruv: {formatAiDateTime(status.checked_at)}</p>
      </div>
    </div>
  )
}
