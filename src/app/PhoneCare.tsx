import { useAuth } from '#/core/session/useAuth'
import { isAndroidApp } from '#/device/platform'
import { useLateComponent } from './useLateComponent'

const loadBanner = async () => (await import('#/device/AutoUpdateBanner')).AutoUpdateBanner
const loadPush = async () => (await import('#/device/PushSetup')).PushSetup
const loadOnboarding = async () => (await import('./PermissionOnboarding')).PermissionOnboarding

/** Keeps the application up to date, takes messages and asks for what it needs of the phone, once somebody is signed in. */
export function PhoneCare() {
  const userId = useAuth().user?.id
  const AutoUpdateBanner = useLateComponent(userId != null && isAndroidApp(), loadBanner)
  const PushSetup = useLateComponent(userId != null, loadPush)
  const PermissionOnboarding = useLateComponent(userId != null, loadOnboarding)
  if (!userId) return null
  return (
    <>
      {AutoUpdateBanner && <AutoUpdateBanner userId={userId} />}
      {PushSetup && <PushSetup />}
      {PermissionOnboarding && <PermissionOnboarding key={userId} />}
    </>
  )
}
