import { type ReactNode, useEffect, useRef, useState } from 'react'

const AHEAD_PX = 600

/** For cards far down a home: they are not read before somebody comes near. `placeholder` is as high as what comes. */
export function WhenNear({ placeholder, children }: { placeholder: ReactNode; children: ReactNode }) {
  const place = useRef<HTMLDivElement>(null)
  const [isNear, setIsNear] = useState(false)
  useEffect(() => {
    if (!place.current) return
    const observer = new IntersectionObserver(([entry]) => entry?.isIntersecting && setIsNear(true), { rootMargin: `${AHEAD_PX}px 0px` })
    observer.observe(place.current)
    return () => observer.disconnect()
  }, [])
  return isNear ? children : <div ref={place}>{placeholder}</div>
}
