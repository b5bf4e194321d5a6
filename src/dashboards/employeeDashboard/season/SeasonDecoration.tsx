import { useEffect, useRef, useState } from 'react'
import { classes } from '#/core/ui/classes'
import { AutumnDecor } from './AutumnDecor'
import { SpringDecor } from './SpringDecor'
import { SummerDecor } from './SummerDecor'
import type { Season } from './seasons'
import { WinterDecor } from './WinterDecor'
import './season.css'

const DECORS = { winter: WinterDecor, spring: SpringDecor, summer: SummerDecor, autumn: AutumnDecor }

/** Lies over the whole header and only moves while it is seen. */
export function SeasonDecoration({ season }: { season: Season }) {
  const layer = useRef<HTMLDivElement>(null)
  const [isSeen, setIsSeen] = useState(true)
  useEffect(() => {
    if (!layer.current || !('IntersectionObserver' in window)) return
    const observer = new IntersectionObserver((entries) => setIsSeen(entries.at(-1)?.isIntersecting ?? true))
    observer.observe(layer.current)
    return () => observer.disconnect()
  }, [])
  const Decor = DECORS[season]
  return (
    <div ref={layer} aria-hidden data-season={season} className={classes('qx-season', !isSeen && 'qx-season-paused')}>
      <div className="qx-season-shade" />
      <Decor />
    </div>
  )
}
