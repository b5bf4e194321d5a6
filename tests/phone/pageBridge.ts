type Callback = (data?: unknown, error?: unknown) => void

/** Runs in the page, before its own script: the shell's side of the bridge, which passes every call on to the test. */
export function pageBridge({ methods, watchers }: { methods: string[]; watchers: string[] }) {
  const page = window as any
  const listeners = new Map<string, { name: string; callback: Callback }>()
  let lastId = 0

  const call = async (plugin: string, method: string, options: unknown) => {
    const { result, error } = await page.callPhone(`${plugin}.${method}`, options ?? {})
    if (error) throw Object.assign(new Error(error.message), { code: error.code })
    return result
  }

  const plugins = [...new Set(methods.map((method) => method.split('.')[0]))]
  const headers = plugins.map((name) => ({
    name,
    methods: [
      ...methods
        .filter((method) => method.startsWith(`${name}.`))
        .map((method) => ({ name: method.split('.')[1], rtype: watchers.includes(method) ? 'callback' : 'promise' })),
      { name: 'addListener' },
      { name: 'removeListener' },
      { name: 'removeAllListeners', rtype: 'promise' },
    ],
  }))

  page.androidBridge = {}
  page.Capacitor = {
    PluginHeaders: headers,
    nativePromise: async (plugin: string, method: string, options: { id?: string }) => {
      if (method === 'removeAllListeners') {
        for (const [id, { name }] of listeners) if (name.startsWith(`${plugin}.`) && !watchers.includes(name)) listeners.delete(id)
        return
      }
      // `clearWatch` and `removeWatcher` name the watcher that they end.
      if (options?.id) listeners.delete(options.id)
      return call(plugin, method, options)
    },
    nativeCallback: (plugin: string, method: string, options: { eventName?: string; callbackId?: string }, callback: Callback) => {
      const id = `callback-${++lastId}`
      if (method === 'removeListener') listeners.delete(options.callbackId ?? '')
      else if (method === 'addListener') listeners.set(id, { name: `${plugin}.${options.eventName}`, callback })
      else {
        listeners.set(id, { name: `${plugin}.${method}`, callback })
        call(plugin, method, options).then(
          (first) => callback(first),
          (error) => callback(undefined, error),
        )
      }
      return id
    },
  }
  page.phoneBridge = {
    listens: (name: string) => [...listeners.values()].some((listener) => listener.name === name),
    send: (name: string, data: unknown) => {
      for (const listener of [...listeners.values()]) if (listener.name === name) listener.callback(data)
    },
  }
}
