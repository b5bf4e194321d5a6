/*
 * Takes a new OpenAI key, sends it through `run` to be tested and stored, and tells how the test
 * went. The form closes as soon as the server has answered, even when the key did not pass,
 * because the messages treat it as saved by then. If the request itself fails, the form stays open
 * with what was typed.
 */
import { type FormEvent, useState } from 'react'
import { Button } from '#/core/ui/Button'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { notify } from '#/core/ui/toast'
import { SHORTEST_KEY } from './aiSettings'
import type { AiSettings } from './useAiSettings'

/** The key lives in its field alone, which goes with the form. */
export function KeyForm({ running, run, onClose }: Pick<AiSettings, 'running' | 'run'> & { onClose: () => void }) {
  const [key, setKey] = useState('')
  // Both the length check and the request use this, so blanks that came along with a pasted key
  // neither count nor get sent.
  const trimmed = key.trim()

  async function save(event: FormEvent) {
    event.preventDefault()
    // The same bound as on the button: 19 characters are refused, 20 go through.
    if (trimmed.length < SHORTEST_KEY) return
    const answer = await run({ action: 'set_key', key: trimmed })
    // `run` has already shown the error; returning before `onClose` spares the user from pasting
    // the key again.
    if (!answer) return
    onClose()
    // `test` is optional. Without it both values are undefined and the last branch says that the
    // key was saved but not tested.
    const { status, message } = answer.test ?? {}
    if (status === 'ok') notify.success('Kalit tekshirildi va saqlandi')
    else if (status === 'no_balance') notify.warning("Kalit saqlandi, lekin OpenAI hisobida pul yo'q")
    else notify.warning(message || 'Kalit saqlandi, lekin tekshirilmadi')
  }

  return (
    <form onSubmit={save} className="grid gap-3">
      <Field
        label="Yangi OpenAI kaliti"
        hint="Kalit saqlashdan oldin tekshiriladi va shifrlangan holda saqlanadi. Keyin to'liq ko'rsatilmaydi."
      >
        <Input
          type="password"
          autoComplete="off"
          autoCapitalize="none"
          autoCorrect="off"
          spellCheck={false}
          className="font-mono"
          placeholder="sk-proj-…"
          value={key}
          onChange={(event) => setKey(event.target.value)}
        />
      </Field>
      <div className="flex flex-wrap gap-2">
        <Button type="submit" className="flex-1" busy={running === 'set_key'} disabled={Boolean(running) || trimmed.length < SHORTEST_KEY}>
          Tekshirib saqlash
        </Button>
        <Button variant="outline" className="flex-1" onClick={onClose}>
          Bekor qilish
        </Button>
      </div>
    </form>
  )
}
