/*
 * Draws one template with its editable fields, warnings and preview. The card holds no edits
 * itself: each change goes up through `onEdit` and comes back in `edit`, which is laid over the
 * stored template. For SMS it also shows the length and a section for the text that is to replace
 * the current one. Variables written without braces are wrapped for the preview and the length,
 * while the text field keeps what was typed.
 */
import { Undo2 } from 'lucide-react'
import { useId } from 'react'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Chip } from '#/core/ui/Chip'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { Label } from '#/core/ui/form/Label'
import { Select } from '#/core/ui/form/Select'
import { Switch } from '#/core/ui/form/Switch'
import { Textarea } from '#/core/ui/form/Textarea'
import {
  renderTemplatePreview,
  SMS_V2_STATUS_CLASSES,
  SMS_V2_STATUS_LABELS,
  SMS_V2_STATUSES,
  templateVariables,
  wrapBareVariables,
} from '../smsText'
import { SmsLengthInfo } from './SmsLengthInfo'
import { checkVariables, isEdited, type Template, type TemplateEdit } from './templateEdits'
import type { TextChange } from './templateWrites'

type TemplateCardProps = {
  template: Template
  /**
   * Holds only the fields that were changed; an empty object means the stored template is shown as
   * it is.
   */
  edit: TemplateEdit
  onEdit: (edit: TemplateEdit) => void
  /**
   * This card's own save is running, which locks its fields and shows the spinner. While only
   * `isBusy` is set, the fields stay open and just the save button is disabled.
   */
  isSaving: boolean
  /** Another card is being saved, or texts are being switched. */
  isBusy: boolean
  onSave: () => void
  /** For the director alone. */
  onChangeText?: (change: TextChange) => void
}

export function TemplateCard({ template, edit, onEdit, isSaving, isBusy, onSave, onChangeText }: TemplateCardProps) {
  const bodyId = useId()
  // Fields in the edit win over stored ones: a template titled 'A' that is active, with the edit {
  // is_active: false }, shows 'A' and inactive.
  const { title, body, is_active } = { ...template, ...edit }
  // Other channels get a plain character count instead of SMS parts. It counts code points, so a
  // simple emoji is 1 and not 2 as with `length`.
  const isSms = template.channel === 'sms'
  // Taken from the stored template, so the chips do not change while the user types. Pressing one
  // adds the name in braces at the end of the body, not at the cursor.
  const variables = templateVariables(template)
  // The preview and the length use this form, so they match the text after the correction that the
  // warning announces for saving.
  const sentBody = wrapBareVariables(body, variables)
  // Spaces alone count as blank. An inactive template may be saved without a text.
  const isBlank = is_active && !body.trim() // clients would get an empty message

  return (
    <Card>
      <fieldset disabled={isSaving} className="grid min-w-0 gap-4">
        <div>
          <p className="flex flex-wrap items-center gap-2">
            <Badge tone="primary" className="wrap-anywhere">
              {template.template_key}
            </Badge>
            <span className="text-ink-3 text-sm">{template.channel.toUpperCase()}</span>
          </p>
          {template.description && <p className="mt-1 text-ink-3 text-sm">{template.description}</p>}
          <Switch label="Faol" checked={is_active} onChange={(checked) => onEdit({ is_active: checked })} />
        </div>
        <Field label="Sarlavha">
          <Input value={title ?? ''} onChange={(event) => onEdit({ title: event.target.value })} />
        </Field>
        <div className="grid gap-1">
          <Label htmlFor={bodyId}>{isSms ? 'Joriy (hozir yuborilyapti)' : 'Matn'}</Label>
          <div className="flex flex-wrap gap-x-1.5">
            {variables.map((name) => (
              <Chip key={name} onClick={() => onEdit({ body: `${body}{${name}}` })}>{`{${name}}`}</Chip>
            ))}
          </div>
          <Textarea id={bodyId} rows={3} value={body} onChange={(event) => onEdit({ body: event.target.value })} />
        </div>
        {isSms ? <SmsLengthInfo body={sentBody} /> : <p className="text-ink-3 text-sm">{[...body].length} ta belgi</p>}
        <VariableWarnings body={body} variables={variables} />
        <div>
          <p className="label mb-2">Ko'rinish</p>
          <p className="whitespace-pre-wrap rounded-field bg-sunken p-3.5 wrap-anywhere">
            {renderTemplatePreview(sentBody, template.channel)}
          </p>
        </div>
        {isSms && <NextText template={template} edit={edit} onEdit={onEdit} onChangeText={onChangeText} />}
      </fieldset>
      <Button className="mt-4 w-full" disabled={isBusy || !isEdited(template, edit) || isBlank} busy={isSaving} onClick={onSave}>
        Saqlash
      </Button>
    </Card>
  )
}

/**
 * Turns ['a', 'b'] into "{a}, {b}", the way the names are written in a template.
 */
const inBraces = (names: readonly string[]) => names.map((name) => `{${name}}`).join(', ')

function VariableWarnings({ body, variables }: { body: string; variables: readonly string[] }) {
  // Must be given the body as typed. In the wrapped one the bare names would already have braces,
  // and their warning would never appear.
  const { bare, unused, unknown } = checkVariables(body, variables)
  if (bare.length + unused.length + unknown.length === 0) return null
  return (
    <div className="grid gap-1 text-sm wrap-anywhere">
      {bare.length > 0 && (
        <p className="text-warning">Qavssiz yozilgan o'zgaruvchilar saqlashda avtomatik to'g'rilanadi: {inBraces(bare)}</p>
      )}
      {unused.length > 0 && <p className="text-ink-3">Ishlatilmagan o'zgaruvchilar: {inBraces(unused)}</p>}
      {unknown.length > 0 && <p className="text-destructive">Notanish o'zgaruvchi: {inBraces(unknown)} — bu joy bo'sh ketadi.</p>}
    </div>
  )
}

/** The text that waits for the operator's approval. */
function NextText({ template, edit, onEdit, onChangeText }: Pick<TemplateCardProps, 'template' | 'edit' | 'onEdit' | 'onChangeText'>) {
  // This shows the edited text, but the switch button below looks at the stored `body_v2`, so a
  // newly typed text has to be saved before it can be switched to.
  const { body_v2 } = { ...template, ...edit }
  // The edit comes first, then the stored status, then a default for templates that have none. The
  // default is only displayed; it enters the edit when the user picks a status, not before.
  const status = edit.v2_status ?? template.v2_status ?? 'tayyorlanmoqda'
  return (
    <section className="grid gap-3 rounded-field border p-3.5">
      <div className="flex items-center justify-between gap-3">
        <h4 className="font-semibold">Eskiz 2.0</h4>
        <Badge tone={SMS_V2_STATUS_CLASSES[status]}>{SMS_V2_STATUS_LABELS[status]}</Badge>
      </div>
      <Select
        aria-label="Eskiz 2.0 holati"
        value={status}
        onChange={(next) => onEdit({ v2_status: next })}
        options={SMS_V2_STATUSES.map((value) => ({ value, label: SMS_V2_STATUS_LABELS[value] }))}
      />
      <Textarea
        rows={3}
        aria-label="Eskiz 2.0 matni"
        placeholder="Eskiz moderatsiyasi uchun yangi matn"
        value={body_v2 ?? ''}
        onChange={(event) => onEdit({ body_v2: event.target.value })}
      />
      {body_v2?.trim() && <SmsLengthInfo body={wrapBareVariables(body_v2, templateVariables(template))} />}
      {template.body_prev && <p className="text-ink-3 text-sm wrap-anywhere">Zaxira (o'tishdan oldingi): {template.body_prev}</p>}
      {onChangeText && (
        <div className="flex flex-wrap gap-2">
          <Button variant="outline" size="small" disabled={!template.body_v2?.trim()} onClick={() => onChangeText('switch')}>
            Eskiz 2.0 ga o'tish
          </Button>
          <Button variant="outline" size="small" disabled={!template.body_prev} onClick={() => onChangeText('revert')}>
            <Undo2 aria-hidden /> Orqaga qaytish
          </Button>
        </div>
      )}
    </section>
  )
}
