import { Capacitor } from '@capacitor/core'

/** The application runs in its own shell on a phone, not in a browser. */
export const isNativeShell = (): boolean => Capacitor.isNativePlatform()

/** Only there are Bluetooth printers, the work shift's services and updates from within the application. */
export const isAndroidApp = (): boolean => isNativeShell() && Capacitor.getPlatform() === 'android'
