import { logFailure, withTimeout } from '#/core/backend/requests'
import { readSetting } from '#/core/backend/settings'
import { signedUrlQuery } from '#/core/files/signedUrl'
import { queryClient } from '#/core/query/queryClient'
import { queryKeys } from '#/core/query/queryKeys'

const WEEK_SECONDS = 7 * 24 * 3600

const stampPathQuery = {
  queryKey: [...queryKeys.appSettings(), 'company_stamp'],
  queryFn: async () => (await readSetting<{ path?: string }>('company_stamp'))?.path ?? null,
  retry: false,
}

/**
 * The picture of the company stamp for a receipt or a contract, valid for so many seconds; null when there is none or it cannot
 * be had: the paper is made all the same.
 */
export async function getCompanyStampUrl(seconds = WEEK_SECONDS): Promise<string | null> {
  try {
    const path = await withTimeout(queryClient.fetchQuery(stampPathQuery))
    return await withTimeout(queryClient.fetchQuery({ ...signedUrlQuery('contracts', path, seconds), retry: false }))
  } catch (error) {
    logFailure('getCompanyStampUrl', error)
    return null
  }
}
