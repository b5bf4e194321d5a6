import { useEffect, useState } from 'react'
import { getBuildVersion, getInstalledVersion } from './installedVersion'
import { isNativeShell } from './platform'

/** The version that runs here. A phone has to be asked for that of its APK, and until then it is the empty text. */
export function useVersionName(): string {
  const [name, setName] = useState(isNativeShell() ? '' : getBuildVersion().name)
  useEffect(() => {
    if (isNativeShell()) void getInstalledVersion().then(({ version_name }) => setName(version_name))
  }, [])
  return name
}
