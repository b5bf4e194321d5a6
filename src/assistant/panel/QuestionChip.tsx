import { hapticTap } from '#/core/haptics'

/** A question that a tap asks. */
export function QuestionChip({ question, onAsk }: { question: string; onAsk: (question: string) => void }) {
  return (
    <button
      type="button"
      onClick={() => {
        hapticTap()
        onAsk(question)
      }}
      className="wrap-anywhere min-h-11 rounded-[22px] border border-primary/25 bg-surface px-4 py-2 font-medium text-primary text-sm active:bg-primary-soft"
    >
      {question}
    </button>
  )
}
