import { useQuery } from '@tanstack/react-query'
import { Spinner } from '#/core/ui/Spinner'
import { openExternal } from '#/device/openExternal'
import { resolveChatMediaUrl } from './chatMedia'

/** The picture of a message. Its room is the same before it has come, so that nothing jumps. */
export function ChatImage({ stored }: { stored: string }) {
  const { data: url } = useQuery(resolveChatMediaUrl(stored))
  const room = 'grid h-42 w-56 max-w-full place-items-center overflow-hidden rounded-xl bg-sunken text-ink-3'
  if (!url) {
    return (
      <span className={room}>
        <Spinner />
      </span>
    )
  }
  return (
    <button type="button" onClick={() => openExternal(url)} className={room}>
      <img src={url} alt="rasm" loading="lazy" className="size-full object-cover" />
    </button>
  )
}
