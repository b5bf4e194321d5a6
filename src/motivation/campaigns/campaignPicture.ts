import { signedUrlQuery } from '#/core/files/signedUrl'

export const PICTURE_BUCKET = 'motivation-medicines'

/** A picture that lies elsewhere is not shown. */
const isForeign = (stored: string) => /^https?:\/\//i.test(stored) && !stored.includes(`/${PICTURE_BUCKET}/`)

export const campaignPictureQuery = (stored: string | null | undefined) =>
  signedUrlQuery(PICTURE_BUCKET, stored && !isForeign(stored) ? stored : null)
