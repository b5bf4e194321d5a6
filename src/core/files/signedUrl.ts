import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'

/**
 * The address under which a private file shows for so many seconds; null when there is no file. `stored` is what the record
 * holds: the path in the bucket, or in older records a full address. One that leads elsewhere stays as it is.
 */
export const signedUrlQuery = (bucket: string, stored: string | null | undefined, seconds = 3600) => {
  // Fresh, then renewed or forgotten: no screen gets an address that has run out.
  const freshMs = seconds * 400
  return queryOptions({
    queryKey: ['signedUrl', bucket, stored ?? '', seconds],
    queryFn: async (): Promise<string | null> => {
      const path = pathInBucket(bucket, stored ?? '')
      if (!path || isAddress(path)) return path || null
      const { data, error } = await withTimeout(backendClient.storage.from(bucket).createSignedUrl(path, seconds))
      if (error) throw error
      return data.signedUrl
    },
    enabled: Boolean(stored),
    staleTime: freshMs,
    refetchInterval: freshMs,
    gcTime: freshMs,
  })
}

const isAddress = (text: string) => /^https?:\/\//i.test(text)

export function pathInBucket(bucket: string, stored: string): string {
  const [, ...rest] = stored.split(`/${bucket}/`)
  if (rest.length > 0) return decodeURIComponent(rest.join(`/${bucket}/`).replace(/\?.*/, ''))
  return stored.replace(/^\/+/, '')
}
