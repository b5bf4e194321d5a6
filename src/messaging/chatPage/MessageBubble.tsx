import { classes } from '#/core/ui/classes'
import { useToday } from '#/core/useToday'
import { ChatImage } from './ChatImage'
import { formatChatTime } from './chatList'
import type { ChatMessage } from './heldMessages'

type MessageBubbleProps = {
  message: ChatMessage
  isOwn: boolean
  /** Who wrote it, where that is not plain. */
  sender?: string
}

/** A sticker stands alone and large, picture and text in a bubble below it. */
export function MessageBubble({ message, isOwn, sender }: MessageBubbleProps) {
  const { text, image_url, sticker, created_at } = message
  const today = useToday()
  const hasBubble = Boolean(text || image_url)
  const name = sender && <p className="wrap-anywhere font-semibold text-primary text-xs">{sender}</p>
  const time = (
    <time dateTime={created_at} className={classes('block text-[11px]/3.5', isOwn && hasBubble ? 'text-white/80' : 'text-ink-3')}>
      {formatChatTime(created_at, today)}
    </time>
  )
  return (
    <li data-message className={classes('grid max-w-[82%] justify-items-start', isOwn && 'justify-items-end self-end')}>
      {sticker && (
        <>
          {name}
          <span className="text-[40px]/12">{sticker}</span>
          {!hasBubble && time}
        </>
      )}
      {hasBubble && (
        <div
          className={classes(
            'max-w-full rounded-2xl border pb-1.5',
            image_url ? 'px-1 pt-1' : 'px-3 pt-2',
            isOwn ? 'rounded-br-sm border-primary bg-primary text-white' : 'rounded-bl-sm bg-surface',
          )}
        >
          {!sticker && name && <div className={classes(image_url && 'px-2 pb-1')}>{name}</div>}
          {image_url && <ChatImage stored={image_url} />}
          {text && <p className={classes('wrap-anywhere whitespace-pre-wrap', image_url && 'px-2 pt-1.5')}>{text}</p>}
          <div className={classes('mt-0.5 text-right', image_url && 'px-2')}>{time}</div>
        </div>
      )}
    </li>
  )
}
