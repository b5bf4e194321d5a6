import { useEffect, useState } from 'react'
import { getBuildVersion, getInstalledVersion } from './installedVersion'
import { isNativeShell } from './platform'

/** The version that runs here: a phone names that of its APK, whose updates leave the build's own number behind. */
export function useVersionName(): string {
  const [name, setName] = useState(getBuildVersion().name)
  useEffect(() => {
    if (isNativeShell()) void getInstalledVersion().then(({ version_name }) => setName(version_name))
  }, [])
  return name
}
