import { Button } from './Button'
import { RENDER_LIMIT_STEP } from './useRenderLimit'

type ShowMoreButtonProps = { remaining: number; onClick: () => void; step?: number }

/** Stands below a list that `useRenderLimit` cuts. */
export function ShowMoreButton({ remaining, onClick, step = RENDER_LIMIT_STEP }: ShowMoreButtonProps) {
  if (remaining <= 0) return null
  return (
    <Button variant="outline" size="small" onClick={onClick} className="justify-self-center">
      Yana {Math.min(step, remaining)} ta ko'rsatish (qoldi: {remaining})
    </Button>
  )
}
