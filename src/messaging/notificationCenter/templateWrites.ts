/*
 * Reads the SMS templates and carries out what can be done to them: saving a card, switching or
 * reverting texts, and exporting them for moderation. The backend writes run through `attempt`,
 * which turns a thrown error into a `Result`, so a caller looks at `ok` instead of catching. The
 * export hands the text out first and marks the templates afterwards.
 */
import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { correctRow } from '#/core/backend/correctRow'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { copyText } from '#/core/clipboard'
import { saveFile } from '#/core/files/saveFile'
import { listSmsV2Templates } from '../smsText'
import { moderationText, type Template, type TemplateEdit } from './templateEdits'

type Result = { ok: true; done: string } | { ok: false; error: string }

export const templatesQuery = queryOptions({
  queryKey: ['notifications', 'templates'],
  queryFn: async (): Promise<Template[]> =>
    (await backendClient.from('notification_templates').select('*').order('template_key').throwOnError()).data,
  refetchOnMount: 'always',
})

/**
 * `work` has to throw for a failure to be noticed, hence the `throwOnError()` on the backend
 * calls: without it they resolve with the error inside and this would report `done`. What `work`
 * resolves to is dropped.
 */
async function attempt(work: () => Promise<unknown>, done: string): Promise<Result> {
  try {
    await work()
    return { ok: true, done }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}

export const saveTemplate = (seen: Template, changes: TemplateEdit): Promise<Result> =>
  attempt(() => correctRow('notification_templates', { id: seen.id }, seen, changes), 'Shablon saqlandi')

export type TextChange = 'switch' | 'revert'

/** Makes the new text the one that is sent, or takes the old one back. Without a key it does so for all templates. */
export const changeTexts = (change: TextChange, key: string | null): Promise<Result> =>
  change === 'switch'
    ? attempt(() => withTimeout(backendClient.rpc('sms_template_switch_v2', { _key: key }).throwOnError()), "Eskiz 2.0 ga o'tkazildi")
    : attempt(() => withTimeout(backendClient.rpc('sms_template_revert_v2', { _key: key }).throwOnError()), 'Oldingi matnga qaytarildi')

/** Gives the new texts out for the operator's moderation. Texts that have reached neither clipboard nor file are not on their way to him. */
export async function exportTemplatesForModeration(templates: readonly Template[]): Promise<Result> {
  // The text and the ids marked below both come from this one list, so a template left out of the
  // text is not marked.
  const exported = listSmsV2Templates(templates)
  if (exported.length === 0) return { ok: false, error: "Eskiz 2.0 matni yozilgan SMS shablon yo'q" }
  const text = moderationText(exported)
  // A rejected copy becomes `false` instead of ending the export, so the file is still tried.
  const isCopied = await copyText(text).then(
    () => true,
    () => false,
  )
  const isSaved = await saveFile({ filename: 'eskiz-2.0-shablonlar.txt', data: text, mimeType: 'text/plain;charset=utf-8' })
  // One of the two ways is enough. If both failed, the status stays untouched.
  if (!isCopied && !isSaved) return { ok: false, error: "Nusxalab bo'lmadi" }
  const marked = await attempt(
    () =>
      withTimeout(
        backendClient
          .from('notification_templates')
          .update({ v2_status: 'moderatsiyada' })
          .in(
            'id',
            exported.map(({ id }) => id),
          )
          .throwOnError(),
      ),
    `${exported.length} ta shablon nusxalandi va «Moderatsiyada» qilindi`,
  )
  // The text is already out at this point, so the error says that copying worked and only the
  // status did not follow.
  return marked.ok ? marked : { ok: false, error: `Nusxalandi, lekin holat yangilanmadi: ${marked.error}` }
}
