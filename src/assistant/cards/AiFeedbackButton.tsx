/*
 * Lets the reader report an answer through a small menu and then a form, both opened below the
 * button. One state says which of them is shown, and the form's choices live beside it in the same
 * component. Sending writes one row to ai_feedback and closes the form if that went well.
 */
import { EllipsisVertical, Flag } from 'lucide-react'
import { useState } from 'react'
import { backendClient } from '#/core/backend/client'
import { Button } from '#/core/ui/Button'
import { Chip } from '#/core/ui/Chip'
import { Textarea } from '#/core/ui/form/Textarea'
import { notify } from '#/core/ui/toast'

/**
 * These words are both the chips on the screen and the values saved in error_type, so rewording
 * one also changes what new rows hold.
 */
export const AI_FEEDBACK_ERROR_TYPES = ["Summa noto'g'ri", 'Boshqa narsa tushunildi', "Ma'lumot eskirgan", 'Boshqa'] as const
/**
 * Limits the typing in the field and, after trimming, the text that is sent.
 */
const LONGEST_COMMENT = 1000

type AiFeedbackButtonProps = { queryId?: string; question?: string }

/** Reports a wrong answer. What it opens stands in the conversation, so that no keyboard can cover it. */
export function AiFeedbackButton({ queryId, question }: AiFeedbackButtonProps) {
  // Undefined means closed. The dots lead to the menu and the menu to the form; the dots close
  // either. What was typed outlasts closing, as it is kept here and not in the form.
  const [shown, setShown] = useState<'menu' | 'form'>()
  const [errorType, setErrorType] = useState<(typeof AI_FEEDBACK_ERROR_TYPES)[number]>(AI_FEEDBACK_ERROR_TYPES[0])
  const [comment, setComment] = useState('')
  const [isSending, setIsSending] = useState(false)

  async function send() {
    setIsSending(true)
    // Empty values are stored as null, and so is a comment of nothing but spaces, since it is
    // trimmed first.
    const { error } = await backendClient.from('ai_feedback').insert({
      query_id: queryId || null,
      question: question || null,
      error_type: errorType,
      comment: comment.trim().slice(0, LONGEST_COMMENT) || null,
    })
    setIsSending(false)
    // After an error the form stays open with its comment, ready to be sent again.
    if (error) return notify.error("Yuborib bo'lmadi")
    notify.success('Rahmat, xabar qabul qilindi')
    setShown(undefined)
    setComment('')
  }

  return (
    <>
      <Button
        variant="link"
        size="icon"
        aria-label="Qo'shimcha"
        aria-expanded={shown !== undefined}
        onClick={() => setShown(shown ? undefined : 'menu')}
        className="-my-2 ml-auto text-ink-3"
      >
        <EllipsisVertical aria-hidden />
      </Button>
      {shown && (
        <div className="basis-full animate-pop-in rounded-card border bg-surface p-1.5">
          {shown === 'menu' ? (
            <button type="button" onClick={() => setShown('form')} className="floating-row w-full text-left hover:bg-sunken">
              <Flag aria-hidden className="size-5 shrink-0 text-ink-3" />
              Xato haqida xabar berish
            </button>
          ) : (
            <div className="grid gap-3 p-2">
              <div className="flex flex-wrap gap-2">
                {AI_FEEDBACK_ERROR_TYPES.map((type) => (
                  <Chip key={type} chosen={type === errorType} onClick={() => setErrorType(type)}>
                    {type}
                  </Chip>
                ))}
              </div>
              <Textarea
                rows={2}
                aria-label="Izoh (ixtiyoriy)"
                placeholder="Izoh (ixtiyoriy)"
                maxLength={LONGEST_COMMENT}
                value={comment}
                onChange={(event) => setComment(event.target.value)}
              />
              <Button busy={isSending} onClick={send}>
                Yuborish
              </Button>
            </div>
          )}
        </div>
      )}
    </>
  )
}
