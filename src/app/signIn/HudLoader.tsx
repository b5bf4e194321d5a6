import { Check } from 'lucide-react'
import { useEffect, useState } from 'react'
import { classes } from '#/core/ui/classes'

const STATUSES = [
  "Ma'lumotlar tekshirilmoqda",
  "Filiallar bog'lanmoqda",
  "Statistika yig'ilmoqda",
  'Kesh yangilanmoqda',
  'Hisobot tayyorlanmoqda',
]
const STATUS_MS = 2400
const FADE_AFTER_MS = 900
const FINISHED_AFTER_MS = 1500

type HudLoaderProps = {
  /** Stands still; without it the statuses take turns. */
  label?: string
  statuses?: string[]
  /** Shows that the work is complete, and takes the loader away. */
  done?: boolean
  onFinished?: () => void
  light?: boolean
}

/** Covers the screen during a work whose length nobody knows: the figure rises ever more slowly and never gets there alone. */
export function HudLoader({ label, statuses = STATUSES, done = false, onFinished, light = false }: HudLoaderProps) {
  const percent = useRisingPercent()
  const status = useRotatingStatus(statuses)
  const gone = useLeaving(done, onFinished)
  if (gone) return null
  const shown = done ? 100 : percent
  return (
    <div
      role="status"
      className={classes(
        'fixed inset-0 z-[100] grid animate-fade-in place-items-center backdrop-blur-md',
        light ? 'bg-white/80 text-primary-strong' : 'bg-primary-strong/90 text-white',
      )}
    >
      <div className="grid justify-items-center gap-5">
        <div className="relative grid size-[220px] place-items-center">
          <Ring percent={shown} />
          <div className="grid justify-items-center">
            {done ? <Check aria-hidden size={44} /> : <span className="font-bold text-4xl">{shown}%</span>}
            <span className="mt-1 font-semibold text-xs tracking-[0.3em] opacity-70">{done ? 'READY' : 'SYSTEM'}</span>
          </div>
        </div>
        <p className="font-semibold">{done ? '✓ Tayyor' : `${label ?? status}...`}</p>
      </div>
    </div>
  )
}

const RADIUS = 96
const CIRCUMFERENCE = 2 * Math.PI * RADIUS

function Ring({ percent }: { percent: number }) {
  const circle = { cx: 110, cy: 110, fill: 'none', stroke: 'currentColor' }
  return (
    <svg aria-hidden viewBox="0 0 220 220" className="absolute inset-0">
      <circle {...circle} r={RADIUS} strokeWidth="6" opacity="0.15" />
      <circle
        {...circle}
        r={RADIUS}
        strokeWidth="6"
        strokeLinecap="round"
        strokeDasharray={CIRCUMFERENCE}
        strokeDashoffset={CIRCUMFERENCE * (1 - percent / 100)}
        transform="rotate(-90 110 110)"
      />
      <circle
        {...circle}
        r="107"
        strokeWidth="2"
        strokeDasharray="3 12"
        opacity="0.5"
        className="origin-center animate-[spin_9s_linear_infinite]"
      />
    </svg>
  )
}

function useRisingPercent(): number {
  const [percent, setPercent] = useState(0)
  useEffect(() => {
    let started: number | undefined
    let frame = requestAnimationFrame(function rise(now) {
      started ??= now
      setPercent(Math.min(95, Math.round(95 * (1 - Math.exp((started - now) / 2500)))))
      frame = requestAnimationFrame(rise)
    })
    return () => cancelAnimationFrame(frame)
  }, [])
  return percent
}

function useRotatingStatus(statuses: string[]): string {
  const [turn, setTurn] = useState(0)
  useEffect(() => {
    const timer = setInterval(() => setTurn((last) => last + 1), STATUS_MS)
    return () => clearInterval(timer)
  }, [])
  return statuses[turn % statuses.length] ?? 'Yuklanmoqda'
}

function useLeaving(done: boolean, onFinished: (() => void) | undefined): boolean {
  const [gone, setGone] = useState(false)
  useEffect(() => {
    if (!done) return setGone(false)
    const fade = setTimeout(() => setGone(true), FADE_AFTER_MS)
    const finish = setTimeout(() => onFinished?.(), FINISHED_AFTER_MS)
    return () => {
      clearTimeout(fade)
      clearTimeout(finish)
    }
  }, [done, onFinished])
  return gone
}
