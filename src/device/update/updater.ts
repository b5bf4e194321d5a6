import { messageOf } from '#/core/backend/requests'
import type { AppRelease } from '#/device/releases'
import { VolmiraPrinter } from '#/device/volmiraPlugin'

/** Answers where the file lies. */
export async function downloadRelease({ apk_url, sha256 }: AppRelease, onPercent: (percent: number) => void): Promise<string> {
  const listener = await VolmiraPrinter.addListener('updateProgress', ({ percent }) =>
    onPercent(typeof percent === 'number' && Number.isFinite(percent) ? Math.round(percent) : 0),
  )
  try {
    return (await VolmiraPrinter.downloadUpdate({ url: apk_url, sha256 })).path
  } finally {
    void listener.remove()
  }
}

export async function installFile(path: string): Promise<'installing' | 'not allowed' | 'failed'> {
  try {
    const permission = await VolmiraPrinter.canInstallUpdates().catch(() => null)
    if (permission?.allowed === false) return 'not allowed'
    await VolmiraPrinter.installUpdate({ path })
    return 'installing'
  } catch (error) {
    return messageOf(error).includes('INSTALL_PERMISSION') ? 'not allowed' : 'failed'
  }
}

export const openInstallSettings = (): Promise<void> => VolmiraPrinter.openInstallSettings()
