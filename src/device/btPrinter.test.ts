import { beforeEach, expect, test, vi } from 'vitest'
import * as printer from './btPrinter'
import { printHybridReceipt } from './printHybridReceipt'

const { plugin, notify, printHtmlReceipt } = vi.hoisted(() => ({
  plugin: {
    isEnabled: vi.fn(),
    requestBtPermissions: vi.fn(),
    startScan: vi.fn(),
    stopScan: vi.fn(),
    connect: vi.fn(),
    disconnect: vi.fn(),
    getStatus: vi.fn(),
    printRaw: vi.fn(),
    addListener: vi.fn(),
  },
  notify: { success: vi.fn(), info: vi.fn(), error: vi.fn() },
  printHtmlReceipt: vi.fn(),
}))
const upsert = vi.hoisted(() => vi.fn(() => ({ throwOnError: async () => ({}) })))
vi.mock('@capacitor/core', () => ({
  Capacitor: { isNativePlatform: () => true, getPlatform: () => 'android', isPluginAvailable: () => true },
  registerPlugin: () => plugin,
}))
vi.mock('#/core/backend/client', () => ({ backendClient: { from: () => ({ upsert }) } }))
vi.mock('#/core/offline/online', () => ({ isOnline: () => true }))
vi.mock('#/core/ui/toast', () => ({ notify }))
vi.mock('./thermalPrinter', () => ({ printHtmlReceipt }))

const device = { name: 'MTP-II', address: '00:11' }
const receipt = { operationType: "To'lov", date: '31.12.2026', amount: 125_000, details: [{ label: 'Mijoz:', value: 'Ali' }] }
const printed = () => plugin.printRaw.mock.calls.map(([{ data }]) => atob(data))

beforeEach(() => {
  localStorage.clear()
  vi.clearAllMocks()
  for (const level of ['error', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
  plugin.isEnabled.mockResolvedValue({ available: true, permission: true, enabled: true })
  plugin.connect.mockResolvedValue(device)
  plugin.getStatus.mockResolvedValue({ connected: true })
  for (const method of ['printRaw', 'stopScan', 'disconnect'] as const) plugin[method].mockResolvedValue(undefined)
  printer.setPrinterScope('user', 'branch')
})

test('columns fit the paper', () => {
  expect(printer.btRow('Sana:', 'x'.repeat(25))).toBe(`Sana:  ${'x'.repeat(25)}`)
  expect(printer.btRow('Sana:', 'x'.repeat(26))).toBe(`Sana:\n${' '.repeat(6)}${'x'.repeat(26)}`)
  expect(printer.btRow('Xodim:', 'Чори Шоҳ')).toBe(`Xodim:${' '.repeat(16)}Chori Shoh`)
  expect(printer.btWrap('  a bb\nccc ', 4)).toEqual(['a bb', 'ccc'])
  expect(printer.btWrap('x'.repeat(70), 32).map((line) => line.length)).toEqual([32, 32, 6])
  printer.setPrinterWidth(80)
  expect(printer.btDivider('=')).toBe('='.repeat(42))
})

test('each user has a printer of his own in each branch, and a shared one of earlier versions goes to the first', () => {
  localStorage.setItem('bt_printer:device', JSON.stringify(device))
  printer.setPrinterScope('user', 'branch')
  expect(printer.getPrinterStatus().device).toEqual(device)
  printer.setPrinterScope('user', 'other branch')
  expect(printer.getSavedDevice()).toBeNull()
  localStorage.setItem('bt_printer:user:branch:device', '{broken')
  printer.setPrinterScope('user', 'branch')
  expect(printer.getPrinterStatus().device).toBeNull()
})

test('a receipt connects its printer first, and the director sees when it was printed', async () => {
  printer.setSavedDevice(device)
  plugin.getStatus.mockResolvedValue({ connected: false })
  await printer.printReceipt({ ...receipt, title: 'Shifo', footer: 'Rahmat' })
  expect(plugin.connect).toHaveBeenCalledWith({ address: device.address })
  const [job = ''] = printed()
  for (const text of ["TO'LOV\n", `Mijoz:${' '.repeat(23)}Ali\n`, "125 000 so'm\n", 'Rahmat\n']) expect(job).toContain(text)
  expect(printer.getPrinterStatus()).toMatchObject({ state: 'connected', error: undefined })
  expect(upsert).toHaveBeenLastCalledWith(
    expect.objectContaining({ user_id: 'user', branch_id: 'branch', status: 'connected', last_printed_at: expect.any(String) }),
    { onConflict: 'user_id,device_id,branch_id' },
  )
})

test.each([
  { failure: 'no printer', prepare: () => printer.setSavedDevice(null), code: 'NO_DEVICE', state: 'disconnected' },
  {
    failure: 'no connection',
    prepare: () => {
      plugin.getStatus.mockResolvedValue({ connected: false })
      plugin.isEnabled.mockResolvedValue({ available: true, permission: true, enabled: false })
    },
    code: 'CONNECT_FAILED',
    state: 'disconnected',
  },
  { failure: 'no paper', prepare: () => plugin.printRaw.mockRejectedValue(new Error('write')), code: 'PRINT_FAILED', state: 'error' },
])('$failure: $code', async ({ prepare, code, state }) => {
  printer.setSavedDevice(device)
  prepare()
  await expect(printer.printRawLines([{ text: 'A' }])).rejects.toMatchObject({ code })
  expect(printer.getPrinterStatus().state).toBe(state)
})

test('a question during a connection leaves the state alone', async () => {
  let answer = (_: unknown) => {}
  plugin.connect.mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const connecting = printer.connectDevice(device.address)
  await printer.isConnected()
  expect(printer.getPrinterStatus().state).toBe('connecting')
  answer(undefined)
  await expect(connecting).rejects.toMatchObject({ code: 'CONNECT_FAILED' })
})

test('a printer that never answers is given up, and keeps nothing to print later', async () => {
  vi.useFakeTimers()
  const silence = new Promise(() => {})
  try {
    plugin.connect.mockReturnValueOnce(silence)
    const connecting = expect(printer.connectDevice('00:22')).rejects.toThrow('Ulanish vaqti tugadi')
    const other = printer.connectDevice(device.address)
    await vi.advanceTimersByTimeAsync(60_000)
    await connecting
    expect(await other).toEqual(device)

    printer.setSavedDevice(device)
    plugin.disconnect.mockClear()
    plugin.printRaw.mockReturnValueOnce(silence)
    const printing = expect(printer.printTest()).rejects.toMatchObject({ code: 'PRINT_FAILED' })
    await vi.advanceTimersByTimeAsync(60_000)
    await printing
    expect(printer.getPrinterStatus().state).toBe('error')
    expect(plugin.disconnect).toHaveBeenCalledOnce()

    plugin.getStatus.mockReturnValueOnce(silence)
    const next = printer.printTest()
    await vi.advanceTimersByTimeAsync(60_000)
    await next
  } finally {
    vi.useRealTimers()
  }
})

test('a search lists each printer once, in the place where it was first seen, and leaves no listener behind', async () => {
  const listeners = new Map<string, (event: unknown) => void>()
  const remove = vi.fn()
  plugin.addListener.mockImplementation(async (event, listener) => {
    listeners.set(event, listener)
    return { remove }
  })
  const onDevices = vi.fn()
  const stop = await printer.startScan({ onDevices })
  listeners.get('discoverDevices')?.({ devices: [{ name: '', address: '1' }, { name: 'no address' }] })
  listeners.get('discoverDevices')?.({ devices: [device, { name: 'One', address: '1' }] })
  expect(onDevices).toHaveBeenLastCalledWith([{ name: 'One', address: '1' }, device])
  await stop()
  expect(remove).toHaveBeenCalledTimes(2)

  plugin.startScan.mockRejectedValueOnce(new Error('Bluetooth permission denied'))
  await expect(printer.startScan({ onDevices })).rejects.toThrow('Bluetooth ruxsati berilmagan — telefon')
  expect(remove).toHaveBeenCalledTimes(4)
})

test('the check ends at its first failed step', async () => {
  printer.setSavedDevice(device)
  expect(await printer.checkPrinter()).toMatchObject({ ok: true, message: 'Printer tayyor', steps: { length: 4 } })
  expect(printed()).toEqual(['\u001b@'])
  printer.setSavedDevice(null)
  const steps = [expect.objectContaining({ ok: true }), { label: 'Printer qurilmasi tanlangan', ok: false }]
  expect(await printer.checkPrinter()).toEqual({ ok: false, message: 'Printer topilmadi — printerni ulang', steps })
})

test('who signs out while his receipt is printed gets all of it, and the next user’s printer is not said to have printed', async () => {
  let finish = () => {}
  let isOpen = true
  plugin.disconnect.mockImplementation(async () => {
    isOpen = false
  })
  plugin.printRaw.mockReturnValue(new Promise<void>((resolve) => (finish = resolve)).then(() => expect(isOpen).toBe(true)))
  printer.setSavedDevice(device)
  await printer.connectDevice(device.address)
  isOpen = true
  const printing = printer.printRawLines([{ text: 'Ali' }])
  await expect.poll(() => plugin.printRaw).toHaveBeenCalled()
  const leaving = printer.disconnectDevice()
  printer.setPrinterScope('Vali', 'branch')
  printer.setSavedDevice({ name: 'Vali', address: '2' })
  await new Promise((resolve) => setTimeout(resolve))
  finish()
  await Promise.all([printing, leaving])
  expect(isOpen).toBe(false)
  const status = printer.getPrinterStatus()
  expect([status.state, status.lastPrintedAt]).toEqual(['disconnected', undefined])
})

test.each([
  { case: 'printed', viaBluetooth: true },
  {
    case: 'no printer',
    prepare: () => printer.setSavedDevice(null),
    message: "Bluetooth printer ulanmagan — Sozlamalar → Printer bo'limidan ulang",
  },
  { case: 'too slow', prepare: () => plugin.printRaw.mockReturnValue(new Promise(() => {})), message: 'Chop etish amalga oshmadi' },
])('a receipt comes out once, by Bluetooth or as a page: $case', async ({ viaBluetooth = false, prepare, message }) => {
  vi.useFakeTimers()
  printer.setSavedDevice(device)
  prepare?.()
  const printing = printHybridReceipt(receipt, { operationType: 'TEST', silent: true })
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await printing).toEqual({ viaBluetooth })
  expect(printHtmlReceipt).toHaveBeenCalledTimes(viaBluetooth ? 0 : 1)
  expect([...notify.info.mock.calls, ...notify.error.mock.calls, ...notify.success.mock.calls]).toEqual(message ? [[message]] : [])
  vi.useRealTimers()
})

test('three people with two printers share a phone: each receipt comes out of its person’s printer', async () => {
  // The phone has one connection, and does not say to whom.
  let open: string | undefined
  const paper: [string | undefined, string][] = []
  plugin.getStatus.mockImplementation(async () => ({ connected: open !== undefined }))
  plugin.disconnect.mockImplementation(async () => {
    open = undefined
  })
  plugin.connect.mockImplementation(async ({ address }) => {
    if (open) throw new Error('busy')
    open = address
    return { name: '', address }
  })
  plugin.printRaw.mockImplementation(async ({ data }) => void paper.push([open, atob(data).match(/Ali|Vali|Guli/)?.[0] ?? '']))
  const takeUp = async (name: string, address?: string) => {
    printer.setPrinterScope(name, 'branch')
    if (address) printer.setSavedDevice({ name, address })
    await printer.autoConnectSaved()
    return printer.isConnected()
  }
  const print = (name: string) => printer.printRawLines([{ text: name }])

  expect(await takeUp('Ali', '1')).toBe(true)
  await print('Ali')
  expect(await takeUp('Guli')).toBe(false)
  expect(printer.getPrinterStatus().state).toBe('disconnected')
  await expect(print('Guli')).rejects.toMatchObject({ code: 'NO_DEVICE' })
  expect(await takeUp('Vali', '2')).toBe(true)
  await print('Vali')
  printer.setAutoConnect(false)
  expect(await takeUp('Ali')).toBe(false)
  await print('Ali')
  expect(paper).toEqual([
    ['1', 'Ali'],
    ['2', 'Vali'],
    ['1', 'Ali'],
  ])
})
