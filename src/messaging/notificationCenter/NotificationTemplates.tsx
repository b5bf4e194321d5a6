/*
 * Lets the user edit message templates, export them and, as director, switch texts to their new
 * version or back. Typed changes are held here by template id and laid over the fetched templates,
 * so the cards keep no state of their own. Saving, exporting and switching all pass through
 * `carryOut`, which runs the work, reports it, refetches and only then drops the edits concerned.
 */
import { useQuery } from '@tanstack/react-query'
import { Share, Undo2 } from 'lucide-react'
import { useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { Button } from '#/core/ui/Button'
import { Loaded } from '#/core/ui/Loaded'
import { notify } from '#/core/ui/toast'
import { isSmsV2Approved, listSmsV2Templates } from '../smsText'
import { TemplateCard } from './TemplateCard'
import { type Template, type TemplateEdit, templateChanges } from './templateEdits'
import { changeTexts, exportTemplatesForModeration, saveTemplate, type TextChange, templatesQuery } from './templateWrites'

/**
 * A failure is returned as a value with its text, and a success brings the text for its toast.
 */
type Work = () => Promise<{ ok: true; done: string } | { ok: false; error: string }>

/** The texts of all messages. What is typed on a card stays until that card is saved. */
export function NotificationTemplates() {
  const { profile } = useAuth()
  const query = useQuery(templatesQuery)
  const [edits, setEdits] = useState<Record<string, TemplateEdit>>({})
  /** Each card as it was when its edit began: all are read again when one is saved. */
  const [seen, setSeen] = useState<Record<string, Template>>({})
  // Tells which card shows the spinner. It is undefined during an export or a switch, when every
  // save button is disabled but no card is the one being saved.
  const [savedId, setSavedId] = useState<string>()
  // `only` is the key of a single template, or null for all of them. While this is set, the
  // confirmation dialog is open.
  const [asked, setAsked] = useState<{ change: TextChange; only: string | null }>()
  // One hook for every kind of work, so a running export also blocks saving and switching.
  const { save: run, isSaving } = useSaveOnce((work: Work) => work())

  /** After a success the texts are read again, and then the cards that it was about show them. */
  async function carryOut(work: Work, changed: readonly Template[] = [], savedCard?: string) {
    setSavedId(savedCard)
    const result = await run(work)
    if (!result) return
    if (!result.ok) return notify.error(result.error)
    notify.success(result.done)
    // If the new texts could not be read, the edits stay, or the cards would fall back to the old
    // texts although the change was stored.
    if ((await query.refetch()).isError) return
    const ids = changed.map(({ id }) => id)
    // Removed by id, so what was typed on other cards survives.
    setEdits((all) => Object.fromEntries(Object.entries(all).filter(([id]) => !ids.includes(id))))
  }

  function editCard(template: Template, edit: TemplateEdit) {
    // Only the first change takes the snapshot. Later ones must not replace it, because a refetch
    // after another card's save may have brought a newer template in between.
    if (!edits[template.id]) setSeen((all) => ({ ...all, [template.id]: template }))
    // Merged field by field: a new title followed by a switched-off state leaves both in the edit.
    setEdits((all) => ({ ...all, [template.id]: { ...all[template.id], ...edit } }))
  }

  function saveCard({ id }: Template) {
    const template = seen[id]
    // The changes are worked out against the snapshot and not against the latest read, so they
    // hold what the user changed from the text that was in view when the edit began.
    if (template) void carryOut(() => saveTemplate(template, templateChanges(template, edits[id] ?? {})), [template], id)
  }

  async function changeAsked(templates: readonly Template[]) {
    if (!asked) return
    const { change, only } = asked
    const changed = coveredBy(change, only, templates)
    await carryOut(async () => {
      const result = await changeTexts(change, only)
      // Closes the dialog as soon as there is an answer, good or bad, and before the texts are
      // read again. `carryOut` then shows the result.
      setAsked(undefined)
      return result
    }, changed)
  }

  const mayChange = isDirector(profile?.role)
  return (
    <Loaded query={query} failedTitle={toFriendlyError(query.error)}>
      {(templates) => (
        <div className="grid gap-3">
          <div className="flex flex-wrap gap-2">
            <Button
              variant="outline"
              size="small"
              disabled={isSaving}
              onClick={() => carryOut(() => exportTemplatesForModeration(templates))}
            >
              <Share aria-hidden /> Eskiz'ga eksport
            </Button>
            {mayChange && (
              <>
                <Button variant="outline" size="small" disabled={isSaving} onClick={() => setAsked({ change: 'switch', only: null })}>
                  Eskiz 2.0 ga o'tish
                </Button>
                <Button variant="outline" size="small" disabled={isSaving} onClick={() => setAsked({ change: 'revert', only: null })}>
                  <Undo2 aria-hidden /> Orqaga qaytish
                </Button>
              </>
            )}
          </div>
          {templates.map((template) => (
            <TemplateCard
              key={template.id}
              template={template}
              edit={edits[template.id] ?? {}}
              onEdit={(edit) => editCard(template, edit)}
              isSaving={isSaving && savedId === template.id}
              isBusy={isSaving}
              onSave={() => saveCard(template)}
              onChangeText={mayChange ? (change) => setAsked({ change, only: template.template_key }) : undefined}
            />
          ))}
          {asked && (
            <AlertDialog
              open
              onOpenChange={() => setAsked(undefined)}
              title={`${QUESTIONS[asked.change].title} — ${asked.only ?? 'barcha shablonlar'}`}
              description={<Consequences {...asked} templates={templates} />}
              confirmLabel="Tasdiqlash"
              busy={isSaving}
              onConfirm={() => void changeAsked(templates)}
            />
          )}
        </div>
      )}
    </Loaded>
  )
}

/**
 * The keys must cover every `TextChange`, since the dialog looks up its title and text by the
 * change that was asked for.
 */
const QUESTIONS = {
  switch: {
    title: "Eskiz 2.0 ga o'tish",
    text: "Yangi matn hozir yuborilayotgan matn o'rniga ishlatiladi, eski matn zaxiraga olinadi.",
  },
  revert: { title: 'Orqaga qaytish', text: "Zaxiradagi oldingi matn yana yuboriladigan bo'ladi." },
}

/** The templates whose text changes. */
function coveredBy(change: TextChange, only: string | null, templates: readonly Template[]): Template[] {
  // A revert needs a kept previous text, so templates without one are left out.
  const able = change === 'switch' ? listSmsV2Templates(templates) : templates.filter(({ body_prev }) => body_prev !== null)
  return able.filter(({ template_key }) => only === null || template_key === only)
}

function Consequences({ change, only, templates }: { change: TextChange; only: string | null; templates: readonly Template[] }) {
  // Approval matters only for the new texts, so a revert never warns. With three templates to
  // switch and one unapproved, only that one's key is listed; the warning does not block the
  // confirmation.
  const unapproved = change === 'switch' ? coveredBy(change, only, templates).filter(({ v2_status }) => !isSmsV2Approved(v2_status)) : []
  return (
    <>
      {QUESTIONS[change].text}
      {unapproved.length > 0 && (
        <span className="mt-2 block text-warning wrap-anywhere">
          Faqat «Tasdiqlangan» holatdagilarni o'tkazish tavsiya etiladi. Eskiz tasdiqlamagan matnli SMS'lar yetib bormasligi mumkin.
          Tasdiqlanmagan: {unapproved.map(({ template_key }) => template_key).join(', ')}
        </span>
      )}
    </>
  )
}
