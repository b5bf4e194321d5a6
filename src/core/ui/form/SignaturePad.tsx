import { Eraser } from 'lucide-react'
import { type PointerEvent, useRef, useState } from 'react'
import { Button } from '#/core/ui/Button'

type SignaturePadProps = {
  /** Called with the whole drawing as a PNG data URL after every stroke, with null once it is wiped. */
  onSignatureChange: (image: string | null) => void
  width?: number
  height?: number
}

export function SignaturePad({ onSignatureChange, width = 400, height = 200 }: SignaturePadProps) {
  const surface = useRef<HTMLCanvasElement>(null)
  // One finger draws; the palm that touches the screen beside it does not.
  const stroke = useRef<{ pointerId: number; moved: boolean }>(null)
  const [hasInk, setHasInk] = useState(false)

  const start = (event: PointerEvent<HTMLCanvasElement>) => {
    event.preventDefault()
    if (stroke.current && event.currentTarget.hasPointerCapture(stroke.current.pointerId)) return
    capture(event)
    stroke.current = { pointerId: event.pointerId, moved: false }
    const { pen, x, y } = penAt(event)
    pen.beginPath()
    pen.moveTo(x, y)
  }

  const move = (event: PointerEvent<HTMLCanvasElement>) => {
    if (stroke.current?.pointerId !== event.pointerId) return
    event.preventDefault()
    const { pen, x, y } = penAt(event)
    pen.lineTo(x, y)
    pen.stroke()
    stroke.current.moved = true
  }

  const end = (event: PointerEvent<HTMLCanvasElement>) => {
    if (stroke.current?.pointerId !== event.pointerId) return
    if (!stroke.current.moved) drawDot(event)
    stroke.current = null
    setHasInk(true)
    onSignatureChange(event.currentTarget.toDataURL('image/png'))
  }

  const wipe = () => {
    surface.current?.getContext('2d')?.clearRect(0, 0, width, height)
    setHasInk(false)
    onSignatureChange(null)
  }

  return (
    <div className="grid gap-2">
      <div className="relative overflow-hidden rounded-field border-2 border-dashed bg-white">
        <canvas
          ref={surface}
          role="img"
          aria-label="Imzo"
          width={width}
          height={height}
          style={{ height }}
          className="block w-full cursor-crosshair touch-none select-none"
          onPointerDown={start}
          onPointerMove={move}
          onPointerUp={end}
          onPointerCancel={end}
        />
        {!hasInk && (
          <p className="pointer-events-none absolute inset-0 grid select-none place-items-center px-4 text-center text-ink-3">
            ✍️ Bu yerga barmoq bilan imzo chizing
          </p>
        )}
      </div>
      <Button variant="outline" size="small" className="justify-self-end" onClick={wipe}>
        <Eraser aria-hidden /> Tozalash
      </Button>
    </div>
  )
}

/** The pen of the surface, and the point on it that lies under the pointer however the surface is stretched. */
function penAt(event: PointerEvent<HTMLCanvasElement>) {
  const surface = event.currentTarget
  const shown = surface.getBoundingClientRect()
  const pen = surface.getContext('2d') as CanvasRenderingContext2D
  Object.assign(pen, { strokeStyle: '#111827', fillStyle: '#111827', lineWidth: 2.5, lineCap: 'round', lineJoin: 'round' })
  return {
    pen,
    x: ((event.clientX - shown.left) * surface.width) / (shown.width || 1),
    y: ((event.clientY - shown.top) * surface.height) / (shown.height || 1),
  }
}

function drawDot(event: PointerEvent<HTMLCanvasElement>) {
  const { pen, x, y } = penAt(event)
  pen.beginPath()
  pen.arc(x, y, 1.5, 0, 2 * Math.PI)
  pen.fill()
}

/** So that a stroke which leaves the frame goes on and ends where the finger is lifted. */
function capture(event: PointerEvent<HTMLCanvasElement>) {
  try {
    event.currentTarget.setPointerCapture(event.pointerId)
  } catch {
    // The pointer is gone already.
  }
}
