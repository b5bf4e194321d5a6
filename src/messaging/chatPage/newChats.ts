import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { logFailure, withTimeout } from '#/core/backend/requests'

/** Whom the user can write to: not those who are still waiting to be admitted, or were refused. */
export const chatPeopleQuery = (userId: string) =>
  queryOptions({
    queryKey: ['chatPeople', userId],
    queryFn: async () => {
      const people = backendClient.from('profiles').select('user_id, ism, role, branch_id').neq('user_id', userId).is('archived_at', null)
      return (await people.eq('status', 'approved').order('ism').throwOnError()).data
    },
    refetchOnMount: 'always',
  })

type NewChat = { ok: true; chatId: string } | { ok: false }

export async function openPrivateChat(otherUser: string): Promise<NewChat> {
  try {
    const { data } = await withTimeout(backendClient.rpc('get_or_create_private_chat', { _other_user: otherUser }).throwOnError())
    return data ? { ok: true, chatId: data } : { ok: false }
  } catch (error) {
    logFailure('openPrivateChat', error)
    return { ok: false }
  }
}

export type Group = { name: string; memberIds: readonly string[] }

/** The user's own groups with this name and these people. */
async function findGroups(userId: string, { name, memberIds }: Group): Promise<string[]> {
  const groups = backendClient.from('chats').select('id, chat_members(user_id)').match({ type: 'group', created_by: userId, name })
  const { data } = await withTimeout(groups.throwOnError())
  const isSame = (members: { user_id: string }[]) =>
    members.length === memberIds.length + 1 && memberIds.every((id) => members.some(({ user_id }) => user_id === id))
  return data.filter(({ chat_members }) => isSame(chat_members)).map(({ id }) => id)
}

/**
 * Creates groups of one user. The backend gives them their ids, so an attempt whose answer got lost is known by a group that was not
 * there before it.
 */
export function groupCreator(userId: string) {
  /** By attempt. */
  const earlier = new Map<string, string[]>()
  return async (group: Group, attempt: string): Promise<NewChat> => {
    try {
      const found = await findGroups(userId, group)
      const before = earlier.get(attempt)
      const arrived = before && found.find((id) => !before.includes(id))
      if (arrived) return { ok: true, chatId: arrived }
      earlier.set(attempt, found)
      const creation = backendClient.rpc('create_group_chat', { _name: group.name, _member_ids: [...group.memberIds] })
      // What has not left the phone by then must not leave it behind the next attempt.
      const { data } = await withTimeout(creation.abortSignal(AbortSignal.timeout(9000)).throwOnError())
      return data ? { ok: true, chatId: data } : { ok: false }
    } catch (error) {
      logFailure('createGroupChat', error)
      return { ok: false }
    }
  }
}
