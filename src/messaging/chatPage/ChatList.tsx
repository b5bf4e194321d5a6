import { MessagesSquare, Plus, SearchX } from 'lucide-react'
import type { Read } from '#/core/query/joinReads'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { EmptyState } from '#/core/ui/EmptyState'
import { ListRowSkeletons } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { SearchField } from '#/core/ui/SearchField'
import { useToday } from '#/core/useToday'
import { ChatAvatar } from './ChatAvatar'
import { type ChatEntry, formatChatTime, formatCount, searchChats } from './chatList'

type ChatListProps = {
  entries: Read<ChatEntry[]>
  openId: string | undefined
  search: string
  onSearch: (text: string) => void
  onOpen: (chatId: string) => void
  onNew: () => void
  className?: string
}

export function ChatList({ entries, openId, search, onSearch, onOpen, onNew, className }: ChatListProps) {
  const unread = searchChats(entries.data ?? [], search).reduce((sum, entry) => sum + entry.unread, 0)
  return (
    <section aria-label="Suhbatlar" className={classes('grid min-h-0 grid-rows-[auto_auto_1fr] gap-3', className)}>
      <PageHeader
        title={
          <span className="flex items-center gap-2">
            Aloqa
            {unread > 0 && <UnreadBadge count={unread} />}
          </span>
        }
        action={
          <Button size="icon" aria-label="Yangi suhbat" onClick={onNew}>
            <Plus aria-hidden />
          </Button>
        }
      />
      <SearchField value={search} onChange={onSearch} placeholder="Qidirish..." />
      <Card className="self-start overflow-y-auto overscroll-contain p-0 lg:max-h-full">
        <Loaded query={entries} waiting={<ListRowSkeletons count={6} />} failedTitle="Suhbatlar yuklanmadi">
          {(all) => {
            const found = searchChats(all, search)
            if (found.length > 0)
              return found.map((entry) => (
                <EntryRow key={entry.chat.id} entry={entry} isOpen={entry.chat.id === openId} onOpen={() => onOpen(entry.chat.id)} />
              ))
            return all.length > 0 ? (
              <EmptyState
                icon={SearchX}
                title="Topilmadi"
                action={
                  <Button variant="quiet" size="small" onClick={() => onSearch('')}>
                    Tozalash
                  </Button>
                }
              />
            ) : (
              <EmptyState icon={MessagesSquare} title="Hali suhbatlar yo'q. + tugmasini bosing." />
            )
          }}
        </Loaded>
      </Card>
    </section>
  )
}

function EntryRow({ entry, isOpen, onOpen }: { entry: ChatEntry; isOpen: boolean; onOpen: () => void }) {
  const { chat, name, subtitle, isGroup, unread } = entry
  const today = useToday()
  return (
    <button
      type="button"
      aria-current={isOpen || undefined}
      onClick={onOpen}
      className={classes('list-row flex-nowrap active:bg-sunken', isOpen && 'bg-primary-soft')}
    >
      <ChatAvatar name={name} isGroup={isGroup} />
      <span className="min-w-0 flex-1">
        <span className="flex items-baseline gap-2">
          <span className="wrap-anywhere line-clamp-2 min-w-0 flex-1 font-semibold">{name}</span>
          {chat.last_message_at && <span className="shrink-0 text-ink-3 text-xs">{formatChatTime(chat.last_message_at, today)}</span>}
        </span>
        <span className="flex items-center gap-2 text-sm">
          <span
            className={classes(
              'min-w-0 flex-1 truncate',
              unread > 0 ? 'font-medium text-ink' : 'text-ink-3',
              !chat.last_message_text && 'first-letter:uppercase',
            )}
          >
            {chat.last_message_text || subtitle}
          </span>
          {unread > 0 && <UnreadBadge count={unread} />}
        </span>
      </span>
    </button>
  )
}

const UnreadBadge = ({ count }: { count: number }) => (
  <Badge className="min-h-5 min-w-5 justify-center bg-primary px-1.5 py-0 text-white">
    <span className="sr-only">O'qilmagan: </span>
    {formatCount(count)}
  </Badge>
)
