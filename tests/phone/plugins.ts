/** What the phone remembers. It outlives a reload of the page, as a phone does. */
export class PhoneState {
  online = true
  position = { latitude: 41.3111, longitude: 69.2797, accuracy: 10 }
  clipboard = ''
  preferences = new Map<string, string>()
  /** Contents by path, directories left out. */
  files = new Map<string, string>()
  shift = { running: false, startedAt: 0 }
  geofence = { active: false, sessionId: null as string | null }
  /** The shift whose heartbeat the phone sends. */
  reported: string | null = null
  printer = { connected: false }
  /** Sends an event to the page if it listens; a plugin that answers in two steps uses it. */
  notify: (plugin: string, event: string, data: unknown) => void = () => undefined
}

/** Makes a fake fail as the phone does: `throw new PhoneError('…', 'PERMISSION')`. */
export class PhoneError extends Error {
  readonly code?: string

  constructor(message: string, code?: string) {
    super(message)
    this.code = code
  }
}

/** These report again and again through a callback instead of answering once. */
export const WATCHERS = ['Geolocation.watchPosition', 'BackgroundGeolocation.addWatcher']

type HttpAnswer = { status: number; data?: unknown }

const ok = () => ({ ok: true })
const nothing = () => undefined

/** The answers of a healthy phone on which everything is allowed. */
export function healthyPhone(phone: PhoneState) {
  const geoPosition = () => ({
    timestamp: Date.now(),
    coords: { ...phone.position, altitude: null, altitudeAccuracy: null, heading: null, speed: null },
  })
  const readFile = ({ path }: { path: string }) => {
    const data = phone.files.get(path)
    if (data === undefined) throw new PhoneError(`'${path}' does not exist.`, 'OS-PLUG-FILE-0008')
    return { data }
  }
  const fileUri = ({ path }: { path: string }) => ({ uri: `file:///phone/${path}` })
  const channels = { createChannel: nothing, deleteChannel: nothing, listChannels: () => ({ channels: [] }) }
  const delivered = {
    getDeliveredNotifications: () => ({ notifications: [] }),
    removeDeliveredNotifications: nothing,
    removeAllDeliveredNotifications: nothing,
  }

  return {
    App: {
      getInfo: () => ({ name: 'Volmira', id: 'uz.volmira.app', version: '1.0.0', build: '1' }),
      getState: () => ({ isActive: true }),
      getLaunchUrl: nothing,
      exitApp: nothing,
      minimizeApp: nothing,
      toggleBackButtonHandler: nothing,
    },
    Device: {
      getId: () => ({ identifier: 'phone-1' }),
      getInfo: () => ({
        name: 'Redmi 9',
        model: 'M2004J19C',
        manufacturer: 'Xiaomi',
        platform: 'android',
        operatingSystem: 'android',
        osVersion: '12',
        androidSDKVersion: 31,
        isVirtual: false,
        webViewVersion: '120.0.0.0',
      }),
      getBatteryInfo: () => ({ batteryLevel: 0.8, isCharging: false }),
      getLanguageCode: () => ({ value: 'uz' }),
      getLanguageTag: () => ({ value: 'uz-UZ' }),
    },
    Network: {
      getStatus: () => ({ connected: phone.online, connectionType: phone.online ? 'cellular' : 'none' }),
    },
    // Only what the application asks the shell to fetch, past the page: the manifest of releases, of which there is none.
    CapacitorHttp: { get: (_request: { url: string }): HttpAnswer => ({ status: 404 }) },
    Preferences: {
      configure: nothing,
      get: ({ key }: { key: string }) => ({ value: phone.preferences.get(key) ?? null }),
      set: ({ key, value }: { key: string; value: string }) => void phone.preferences.set(key, value),
      remove: ({ key }: { key: string }) => void phone.preferences.delete(key),
      keys: () => ({ keys: [...phone.preferences.keys()] }),
      clear: () => phone.preferences.clear(),
    },
    Haptics: {
      impact: nothing,
      notification: nothing,
      vibrate: nothing,
      selectionStart: nothing,
      selectionChanged: nothing,
      selectionEnd: nothing,
    },
    Share: { canShare: () => ({ value: true }), share: () => ({ activityType: '' }) },
    Filesystem: {
      checkPermissions: () => ({ publicStorage: 'granted' }),
      requestPermissions: () => ({ publicStorage: 'granted' }),
      writeFile: (file: { path: string; data: string }) => {
        phone.files.set(file.path, file.data)
        return fileUri(file)
      },
      appendFile: ({ path, data }: { path: string; data: string }) => void phone.files.set(path, (phone.files.get(path) ?? '') + data),
      readFile,
      deleteFile: (file: { path: string }) => {
        readFile(file)
        phone.files.delete(file.path)
      },
      stat: (file: { path: string }) => ({ ...fileUri(file), type: 'file', size: readFile(file).data.length, mtime: 0, name: file.path }),
      getUri: fileUri,
      mkdir: nothing,
      readdir: ({ path }: { path: string }) => ({
        files: [...phone.files.keys()]
          .filter((file) => file.startsWith(path))
          .map((file) => ({
            name: file.slice(file.lastIndexOf('/') + 1),
            type: 'file',
            size: phone.files.get(file)?.length,
            mtime: 0,
            ...fileUri({ path: file }),
          })),
      }),
      rmdir: ({ path }: { path: string }) => {
        for (const file of phone.files.keys()) if (file.startsWith(path)) phone.files.delete(file)
      },
    },
    ScreenOrientation: { orientation: () => ({ type: 'portrait-primary' }), lock: nothing, unlock: nothing },
    PushNotifications: {
      checkPermissions: () => ({ receive: 'granted' }),
      requestPermissions: () => ({ receive: 'granted' }),
      register: () => phone.notify('PushNotifications', 'registration', { value: 'push-token-1' }),
      unregister: nothing,
      ...channels,
      ...delivered,
    },
    LocalNotifications: {
      checkPermissions: () => ({ display: 'granted' }),
      requestPermissions: () => ({ display: 'granted' }),
      checkExactNotificationSetting: () => ({ exact_alarm: 'granted' }),
      changeExactNotificationSetting: () => ({ exact_alarm: 'granted' }),
      areEnabled: () => ({ value: true }),
      schedule: ({ notifications }: { notifications: { id: number }[] }) => ({ notifications: notifications.map(({ id }) => ({ id })) }),
      getPending: () => ({ notifications: [] }),
      cancel: nothing,
      registerActionTypes: nothing,
      ...channels,
      ...delivered,
    },
    Geolocation: {
      checkPermissions: () => ({ location: 'granted', coarseLocation: 'granted' }),
      requestPermissions: () => ({ location: 'granted', coarseLocation: 'granted' }),
      getCurrentPosition: geoPosition,
      watchPosition: geoPosition,
      clearWatch: nothing,
    },
    BackgroundGeolocation: {
      checkPermissions: () => ({ location: 'granted' }),
      requestPermissions: () => ({ location: 'granted' }),
      addWatcher: () => ({
        ...phone.position,
        altitude: null,
        altitudeAccuracy: null,
        simulated: false,
        bearing: null,
        speed: null,
        time: Date.now(),
      }),
      removeWatcher: nothing,
      openSettings: nothing,
    },
    Clipboard: {
      write: ({ string = '' }: { string?: string }) => {
        phone.clipboard = string
      },
      read: () => ({ type: 'text/plain', value: phone.clipboard }),
    },
    Browser: { open: nothing, close: nothing },

    WorkShift: {
      start: ({ startedAt }: { startedAt: number }) => {
        phone.shift = { running: true, startedAt }
        return ok()
      },
      stop: () => {
        phone.shift.running = false
        return ok()
      },
      update: ok,
      status: () => ({ ...phone.shift, trackerState: 'inside', distance: 5, accuracy: 10, fixAgeMs: 1000, mock: false, exitDoneAt: 0 }),
      restore: nothing,
      checkNotifications: () => ({ display: 'granted' }),
      requestNotifications: () => ({ display: 'granted' }),
      openNotificationSettings: ok,
      consumeLink: () => ({ link: null }),
      getBubbleStatus: () => ({
        permissionDeclared: true,
        canDrawOverlays: true,
        serviceRunning: phone.shift.running,
        bubbleEnabled: true,
      }),
      setBubbleEnabled: nothing,
      setAppVisible: nothing,
      testBubble: ok,
      canDrawOverlays: ok,
      openOverlaySettings: ok,
      openBackgroundSettings: () => ({ opened: 'ilova_sozlamalari' }),
      setHeartbeat: ({ sessionId }: { sessionId: string }) => {
        phone.reported = sessionId
        return ok()
      },
      updateBackend: nothing,
      clearHeartbeat: () => {
        phone.reported = null
      },
      heartbeatStatus: () => ({ configured: phone.reported !== null, sessionId: phone.reported }),
      diagnostics: () => ({ logs: [], running: phone.shift.running, shiftOpen: phone.shift.running }),
      logEvent: nothing,
      isIgnoringBatteryOptimizations: () => ({ value: true }),
      requestIgnoreBatteryOptimizations: ok,
    },
    VolmiraGeofence: {
      status: () => ({ deviceId: 'phone-1', ...phone.geofence }),
      startSession: ({ sessionId }: { sessionId: string }) => {
        phone.geofence = { active: true, sessionId }
        return ok()
      },
      stopSession: () => {
        phone.geofence = { active: false, sessionId: null }
        return ok()
      },
      ensureRegistered: ok,
      drainPendingEvents: () => ({ events: [] }),
      ackEvents: ok,
      updateBackend: nothing,
    },
    LocationAccuracy: { ensureHighAccuracy: () => ({ status: 'enabled' }) },
    VolmiraPrinter: {
      isEnabled: () => ({ available: true, permission: true, enabled: true }),
      requestBtPermissions: () => ({ granted: true }),
      startScan: () => {
        phone.notify('VolmiraPrinter', 'discoverDevices', { devices: [{ name: 'MTP-II', address: '00:11:22:33:44:55' }] })
        phone.notify('VolmiraPrinter', 'discoveryFinish', undefined)
      },
      stopScan: nothing,
      connect: ({ address }: { address: string }) => {
        phone.printer.connected = true
        return { name: 'MTP-II', address }
      },
      disconnect: () => {
        phone.printer.connected = false
      },
      getStatus: () => phone.printer,
      printRaw: nothing,
      downloadUpdate: () => ({ path: '/phone/update.apk' }),
      canInstallUpdates: () => ({ allowed: true }),
      installUpdate: nothing,
      openInstallSettings: nothing,
    },
    VolmiraSpeech: { available: () => ({ available: true, languages: ['uz-UZ'] }), start: nothing, stop: nothing, cancel: nothing },
    PushDiagnostics: {
      run: () => ({
        playServices: { ok: true },
        firebase: { ok: true },
        token: { ok: true },
        installations: { ok: true },
        network: { ok: true },
        device: { ok: true },
      }),
      getToken: () => ({ token: 'push-token-1' }),
      getLaunchLink: () => ({}),
    },
  }
}

type Plugins = ReturnType<typeof healthyPhone>
export type PluginName = keyof Plugins
/** "Geolocation.getCurrentPosition" and all the others. */
export type MethodName = { [Plugin in PluginName]: `${Plugin}.${keyof Plugins[Plugin] & string}` }[PluginName]
