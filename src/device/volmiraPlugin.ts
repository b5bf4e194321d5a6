import { Capacitor, type PluginListenerHandle, registerPlugin } from '@capacitor/core'

/** The name may be empty; the Bluetooth address is what a printer is known by. */
export type PrinterDevice = { name: string; address: string }

type PluginEvents = {
  discoverDevices: { devices: PrinterDevice[] }
  /** The search has ended by itself. */
  discoveryFinish: undefined
  /** Of a download. */
  updateProgress: { percent?: unknown }
}

type VolmiraPlugin = {
  isEnabled(): Promise<{ available: boolean; permission: boolean; enabled: boolean }>
  requestBtPermissions(): Promise<{ granted: boolean }>
  startScan(): Promise<void>
  stopScan(): Promise<void>
  /** Nothing when the device was not found. */
  connect(device: { address: string }): Promise<PrinterDevice | undefined>
  disconnect(): Promise<void>
  getStatus(): Promise<{ connected: boolean }>
  printRaw(job: { data: string }): Promise<void>

  /** Fails when the file has another fingerprint. */
  downloadUpdate(file: { url: string; sha256: string | null }): Promise<{ path: string }>
  /** Whether the phone lets this application install others. */
  canInstallUpdates(): Promise<{ allowed: boolean }>
  /** Hands the file to the phone's installer, where the user confirms. */
  installUpdate(file: { path: string }): Promise<void>
  openInstallSettings(): Promise<void>

  addListener<Event extends keyof PluginEvents>(event: Event, listener: (data: PluginEvents[Event]) => void): Promise<PluginListenerHandle>
}

/** Volmira's own plugin in the shell: it prints, and it installs updates. */
export const VolmiraPrinter = registerPlugin<VolmiraPlugin>('VolmiraPrinter')

/** False in a browser, and in an installed application that is older than the plugin. */
export const hasVolmiraPlugin = (): boolean => Capacitor.isPluginAvailable('VolmiraPrinter')
