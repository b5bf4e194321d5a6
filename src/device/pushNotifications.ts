/** Messages that reach the phone while the application is closed. Only the Android application gets them. */
export { getLastPushAction, type PushActionRecord } from './push/lastAction'
export { openLaunchLink, spendLaunchLink } from './push/launchLink'
export { getPushPermissionState, type PushPermission } from './push/permission'
export { getPushDiagnosticsState, getPushStatus, onPushStatus, type PushStatusMessage } from './push/pushState'
export { setupPushNotifications, startPush } from './push/setUp'
export { deactivatePushToken, findRegisteredToken, releasePushToken } from './push/token'
