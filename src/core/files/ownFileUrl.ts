import { getBackendUrl } from '#/core/backend/remoteConfig'

const STORE = '/storage/v1/object/'

/**
 * Where a picture lies in our own store, whatever server its record names. One from elsewhere has no address: it could be a drawing whose
 * shapes repeat each other so often that each phone which shows it is busy for ever.
 */
export function ownFileUrl(stored: string | null | undefined): string | undefined {
  const [, path] = stored?.split(STORE) ?? []
  return path && `${getBackendUrl()}${STORE}${path}`
}
