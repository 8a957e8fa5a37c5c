/**
 * A phone, as the shell of the app presents it to the page's scripts. Import it before anything of the application,
 * which looks at once what it runs on.
 */
export const phone = {
  keychain: new Map<string, string>(),
  /** Whether the finger is the right one. */
  finger: true,
  /** The plugins whose notifications it still shows. */
  notifying: new Set<string>(),
  /** What its camera and its photo library do with a wish. */
  take: (_wish: object): object => ({}),
  /** What its camera makes of a barcode. */
  scan: (): object => ({}),
  /** Lets a plugin tell the application something. */
  tell(event: string, data: unknown): void {
    listeners.get(event)?.(data)
  },
}

type Options = Record<string, string>

const listeners = new Map<string, (data: unknown) => void>()

const plugins: Record<string, Record<string, (options: Options) => unknown>> = {
  Device: { getId: () => ({ identifier: 'phone-1' }) },
  PushNotifications: {
    requestPermissions: () => ({ receive: 'granted' }),
    register: () => phone.tell('registration', { value: 'token-2' }),
    createChannel: () => undefined,
    removeAllDeliveredNotifications: () => void phone.notifying.delete('PushNotifications'),
  },
  LocalNotifications: {
    removeAllDeliveredNotifications: () => void phone.notifying.delete('LocalNotifications'),
  },
  Camera: {
    takePhoto: (wish) => phone.take(wish),
    chooseFromGallery: (wish) => ({ results: [phone.take(wish)] }),
    recordVideo: (wish) => phone.take(wish),
  },
  CapacitorBarcodeScanner: { scanBarcode: () => phone.scan() },
  NativeBiometric: {
    setData: ({ key, value }) => void phone.keychain.set(key, value),
    getData: ({ key }) => {
      if (!phone.keychain.has(key)) throw new Error('No data')
      return { value: phone.keychain.get(key) }
    },
    deleteData: ({ key }) => void phone.keychain.delete(key),
    verifyIdentity: () => {
      if (!phone.finger) throw new Error('Not recognised')
    },
  },
}

Object.assign(globalThis, {
  androidBridge: {},
  Capacitor: {
    getPlatform: () => 'android',
    PluginHeaders: Object.entries(plugins).map(([name, methods]) => ({
      name,
      methods: [
        { name: 'addListener', rtype: 'callback' },
        ...Object.keys(methods).map((method) => ({ name: method, rtype: 'promise' })),
      ],
    })),
    nativePromise: async (plugin: string, method: string, options: Options) =>
      plugins[plugin][method](options),
    nativeCallback: async (
      _plugin: string,
      _method: string,
      { eventName }: Options,
      listener: (data: unknown) => void,
    ) => void listeners.set(eventName, listener),
  },
})
