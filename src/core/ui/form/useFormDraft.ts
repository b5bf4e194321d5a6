import { useEffect, useMemo, useSyncExternalStore } from 'react'
import { notify } from '#/core/ui/toast'
import { createFormDraft, type DraftValues } from './formDraft'

/**
 * Keeps what is typed into a form on the device until it is saved: call `clearDraft` then, and offer a stored draft with
 * `DraftRecoveryBanner`; to take it up, fill in `getDraft` and call `acceptDraft`. Give it every field, or what is saved later is another
 * entry than the one that was typed. A branch or a day that the form chose itself would count as content, unless its name begins with `__`. A
 * dialog that stays mounted calls `refreshDraft` when it opens.
 */
export function useFormDraft(formKey: string, values: DraftValues) {
  // One per key: a form that turns to another record leaves the first one's draft alone.
  const draft = useMemo(() => createFormDraft(formKey, announceFirstSave), [formKey])
  const { hasDraft, isTakenUp, lastSaved } = useSyncExternalStore(draft.subscribe, draft.getState)

  // The values are a new object at every render; the draft itself sees whether they changed.
  useEffect(() => draft.setValues(values))

  useEffect(() => {
    const onVisibility = () => (document.hidden ? draft.saveNow() : draft.recheck())
    const onLeave = (event: BeforeUnloadEvent) => draft.wouldLoseEntries() && event.preventDefault()
    draft.refresh()
    window.addEventListener('focus', draft.recheck)
    window.addEventListener('storage', draft.recheck)
    window.addEventListener('beforeunload', onLeave)
    document.addEventListener('visibilitychange', onVisibility)
    return () => {
      draft.saveNow()
      window.removeEventListener('focus', draft.recheck)
      window.removeEventListener('storage', draft.recheck)
      window.removeEventListener('beforeunload', onLeave)
      document.removeEventListener('visibilitychange', onVisibility)
    }
  }, [draft])

  return {
    hasDraft,
    isTakenUp,
    lastSaved,
    getDraft: draft.get,
    refreshDraft: draft.refresh,
    clearDraft: draft.clear,
    discardDraft: draft.discard,
    /** For a record that is kept on the device until the backend has answered. The answer brings the draft back. */
    setDraftAside: draft.setAside,
    acceptDraft() {
      draft.accept()
      notify.success("Oldingi ma'lumot tiklandi", { duration: 2000 })
    },
  }
}

export type FormDraft = ReturnType<typeof useFormDraft>

function announceFirstSave() {
  notify.success('Avto-saqlandi', { description: "Ma'lumotlar mahalliy xotirada", duration: 1600 })
}
