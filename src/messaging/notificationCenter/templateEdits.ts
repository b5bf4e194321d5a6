import type { Database } from '#/core/backend/database'
import { listSmsV2Templates, normalizeSmsText, templateVariables, wrapBareVariables } from '../smsText'

export type Template = Database['public']['Tables']['notification_templates']['Row']
type Editable = Pick<Template, 'title' | 'body' | 'is_active' | 'body_v2' | 'v2_status'>
/** What was changed on a card and not saved yet. */
export type TemplateEdit = Partial<Editable>

/** A field that was emptied equals one that never held anything. */
const isSame = (one: unknown, other: unknown) => (one ?? '') === (other ?? '')

const fieldsOf = (edit: TemplateEdit) => Object.keys(edit) as (keyof Editable)[]

export const isEdited = (template: Template, edit: TemplateEdit): boolean =>
  fieldsOf(edit).some((field) => !isSame(edit[field], template[field]))

/**
 * The fields that saving this card writes: those that differ from what was read, so that a colleague's work on the others stays. Variables
 * that were typed without braces get them.
 */
export function templateChanges(template: Template, edit: TemplateEdit): TemplateEdit {
  const variables = templateVariables(template)
  const saved: TemplateEdit = { ...edit, body: wrapBareVariables(edit.body ?? template.body, variables) }
  if (edit.body_v2 !== undefined) saved.body_v2 = wrapBareVariables(edit.body_v2 ?? '', variables) || null
  return Object.fromEntries(
    fieldsOf(saved)
      .filter((field) => !isSame(saved[field], template[field]))
      .map((field) => [field, saved[field]]),
  )
}

/** What is odd about the variables of a text: typed without braces, not used, or in braces and unknown. */
export function checkVariables(text: string, allowed: readonly string[]) {
  const braced = new Set([...text.matchAll(/\{{1,2}\s*(\w+)\s*\}{1,2}/g)].map(([, name = '']) => name))
  const missing = allowed.filter((name) => !braced.has(name))
  const isBare = (name: string) => wrapBareVariables(text, [name]) !== text
  return {
    bare: missing.filter(isBare),
    unused: missing.filter((name) => !isBare(name)),
    unknown: [...braced].filter((name) => !allowed.includes(name)),
  }
}

/** The new texts as the operator wants to read them. */
export function moderationText(templates: readonly Template[]): string {
  return listSmsV2Templates(templates)
    .map(({ title, template_key, body_v2 }, position) => `${position + 1}. ${title ?? ''} (${template_key})\n${normalizeSmsText(body_v2)}`)
    .join('\n\n')
}
