import type { CSSProperties } from 'react'

type Flight = { left: number; size?: number; duration: number; delay: number; drift: number }

const seconds = (value: number) => `${value.toFixed(1)}s`

/** A negative delay: it is already on its way when the header appears. */
export const flightStyle = ({ left, size, duration, delay, drift }: Flight): CSSProperties =>
  ({
    left: `${Math.round(left)}%`,
    ...(size !== undefined && { width: Math.round(size), height: Math.round(size) }),
    animationDuration: seconds(duration),
    animationDelay: seconds(-delay),
    '--dx': `${Math.round(drift)}px`,
  }) as CSSProperties
