import { Bot } from 'lucide-react'
import { useState } from 'react'
import { classes } from '#/core/ui/classes'
import robot from './robot.svg'

/** The assistant's face. Its name stands beside it, or on the button. */
export function AiRobotAvatar({ className = 'size-9' }: { className?: string }) {
  const [isMissing, setIsMissing] = useState(false)
  if (isMissing) return <Bot aria-hidden className={classes('shrink-0 text-primary', className)} />
  return <img src={robot} alt="" onError={() => setIsMissing(true)} className={classes('shrink-0 select-none', className)} />
}
