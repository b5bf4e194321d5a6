import { X, ZoomIn, ZoomOut } from 'lucide-react'
import * as Primitive from 'radix-ui/dialog'
import { useLayoutEffect, useRef, useState } from 'react'
import { buttonClasses } from './Button'
import { classes } from './classes'
import { FailedState } from './FailedState'
import { FingerCover } from './FingerCover'
import { returnFocus } from './returnFocus'
import { type Picture, usePictureUrl } from './usePictureUrl'

type ImageViewerProps = {
  /** Nothing closes it. */
  picture: Picture | null | undefined
  /** What the picture shows, for screen readers. */
  label: string
  onClose: () => void
}

/** A picture on the whole screen. A tap enlarges it, the phone's back button closes it. */
export function ImageViewer({ picture, label, onClose }: ImageViewerProps) {
  return (
    <Primitive.Root open={Boolean(picture)} onOpenChange={onClose}>
      <Primitive.Portal>
        <Primitive.Content
          aria-describedby={undefined}
          onOpenAutoFocus={returnFocus.remember}
          onCloseAutoFocus={returnFocus.giveBack}
          className="fixed inset-0 z-50 animate-fade-in bg-black text-white outline-none data-[state=closed]:animate-fade-out"
        >
          <FingerCover />
          <Primitive.Title className="sr-only">{label}</Primitive.Title>
          {picture && <Enlargeable picture={picture} label={label} />}
          <Primitive.Close
            aria-label="Yopish"
            className={buttonClasses({ size: 'icon' }, 'fixed! top-[calc(0.75rem+env(safe-area-inset-top))] right-3 bg-ink/70')}
          >
            <X aria-hidden />
          </Primitive.Close>
        </Primitive.Content>
      </Primitive.Portal>
    </Primitive.Root>
  )
}

function Enlargeable({ picture, label }: { picture: Picture; label: string }) {
  const url = usePictureUrl(picture)
  const frame = useRef<HTMLDivElement>(null)
  const [tapped, setTapped] = useState<{ x: number; y: number }>()
  const [hasFailed, setHasFailed] = useState(false)

  // What was tapped comes to the middle.
  useLayoutEffect(() => {
    const { scrollWidth = 0, scrollHeight = 0, clientWidth = 0, clientHeight = 0 } = frame.current ?? {}
    if (tapped) frame.current?.scrollTo(tapped.x * scrollWidth - clientWidth / 2, tapped.y * scrollHeight - clientHeight / 2)
  }, [tapped])

  if (hasFailed) return <FailedState title="Rasm ochilmadi" className="h-full content-center" />
  const Sign = tapped ? ZoomOut : ZoomIn
  return (
    <div ref={frame} className="size-full overflow-auto overscroll-contain">
      <button
        type="button"
        aria-label={tapped ? 'Kichraytirish' : 'Kattalashtirish'}
        className={classes('block', tapped ? 'size-[250%] cursor-zoom-out' : 'size-full cursor-zoom-in')}
        onClick={({ clientX, clientY }) => setTapped(tapped ? undefined : { x: clientX / innerWidth, y: clientY / innerHeight })}
      >
        {url && <img src={url} alt={label} className="size-full object-contain" onError={() => setHasFailed(true)} />}
        <span className="fixed right-3 bottom-[calc(0.75rem+env(safe-area-inset-bottom))] grid size-11 place-items-center rounded-field bg-ink/70">
          <Sign aria-hidden size={20} />
        </span>
      </button>
    </div>
  )
}
