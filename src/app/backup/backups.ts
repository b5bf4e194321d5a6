import { queryOptions } from '@tanstack/react-query'
import { callFunction, type FunctionResult } from '#/core/backend/callFunction'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'

export const backupsQuery = queryOptions({
  queryKey: ['telegram-backups'],
  queryFn: async () => {
    const newest = backendClient.from('telegram_backups').select('id, created_at, file_name, total_rows, hajm')
    return (await newest.order('created_at', { ascending: false }).limit(30).throwOnError()).data
  },
  staleTime: 0,
})

type BackupAnswer = { success?: boolean } | null

/** The backend goes on by itself and sends one file after another. */
export async function startBackup(): Promise<FunctionResult<BackupAnswer>> {
  const answer = await callFunction<BackupAnswer>('telegram-backup', {}, undefined, ['reason', 'error'])
  // A refusal may come without a word.
  return answer.ok && answer.data?.success === false ? { ok: false, error: toFriendlyError(null) } : answer
}
