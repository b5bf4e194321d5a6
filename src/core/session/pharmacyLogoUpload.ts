import { useQueryClient } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { saveSetting } from '#/core/backend/settings'
import type { HeldFile } from '#/core/files/heldFile'
import { shrinkImage } from '#/core/files/shrinkImage'
import { getCachedPharmacy } from './pharmacy'
import { LOGO_SETTING_KEY, PHARMACY_LOGO_BUCKET, pharmacyLogoQuery, readLogoPath } from './pharmacyLogo'

const MAX_FILE_BYTES = 8 * 1024 * 1024
const MAX_SIDE = 512
const YEAR_SECONDS = '31536000'

const logos = () => backendClient.storage.from(PHARMACY_LOGO_BUCKET)

export const resizeLogoImage = (file: Blob): Promise<HeldFile> => shrinkImage(file, { maxSide: MAX_SIDE })

/** Both fail with a text for the user; a failure leaves the logo as it was. */
export function usePharmacyLogoUpload() {
  const client = useQueryClient()
  const showNewLogo = () => client.invalidateQueries({ queryKey: pharmacyLogoQuery.queryKey })

  async function upload(file: File): Promise<void> {
    if (!file.type.startsWith('image/')) throw new Error('Faqat rasm fayl (PNG, JPG, WEBP)')
    if (file.size > MAX_FILE_BYTES) throw new Error('Rasm 8 MB dan katta')
    const pharmacyId = getCachedPharmacy()?.id
    if (!pharmacyId) throw new Error('Dorixona aniqlanmadi — qayta kiring')

    const path = `${pharmacyId}/logo_${Date.now()}.png`
    await storeLogo(path, await resizeLogoImage(file))
    const oldPath = await readLogoPath()
    await saveSetting(LOGO_SETTING_KEY, { path })
    await showNewLogo()
    if (oldPath && oldPath !== path) await deleteLogo(oldPath)
  }

  async function remove(): Promise<void> {
    const oldPath = await readLogoPath()
    await backendClient.from('app_settings').delete().eq('key', LOGO_SETTING_KEY).throwOnError()
    await showNewLogo()
    if (oldPath) await deleteLogo(oldPath)
  }

  return { upload, remove }
}

async function storeLogo(path: string, { bytes }: HeldFile): Promise<void> {
  const { error } = await logos().upload(path, bytes, { contentType: 'image/png', cacheControl: YEAR_SECONDS })
  if (error) throw error
}

/** A picture that nobody shows any more does no harm, so a failure does not count. */
async function deleteLogo(path: string): Promise<void> {
  await logos()
    .remove([path])
    .catch(() => {})
}
