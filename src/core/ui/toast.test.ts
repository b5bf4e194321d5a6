import { beforeEach, expect, test } from 'vitest'
import { dismissError, dismissToasts, notify, notifyUntilRead, showToastsWith, showUnread } from './toast'

type Shown = { id: number; text: string; duration?: number; onDismiss: () => void; action?: { onClick: () => void } }

let shown: Shown[] = []
let newest = 0
const add = (text: string, options: object) => {
  newest++
  shown.push({ ...options, id: newest, text } as Shown)
  return newest
}
const dismiss = (which?: string | number) => {
  const gone = shown.filter(({ id, text }) => which === undefined || [id, text].includes(which))
  shown = shown.filter((message) => !gone.includes(message))
  for (const { onDismiss } of gone) onDismiss()
}
showToastsWith({ success: add, info: add, warning: add, error: add, dismiss } as unknown as Parameters<typeof showToastsWith>[0])

const texts = async () => {
  await Promise.resolve()
  await new Promise((resolve) => setTimeout(resolve))
  return shown.map(({ text }) => text)
}
beforeEach(dismissToasts)

test('one message is shown at a time: an error pushes a confirmation away, and a confirmation waits for it', async () => {
  notify.success('Saqlandi')
  notify.error('Internet yo‘q')
  expect(await texts()).toEqual(['Internet yo‘q'])
  notify.success('Nusxalandi')
  expect(await texts()).toEqual(['Internet yo‘q'])
  dismissError() // the user tries again
  expect(await texts()).toEqual(['Nusxalandi'])
})

test('a message with a button comes back until it is answered', async () => {
  let tries = 0
  notify.error('Qaytarish yozilmadi', { action: { label: 'Qayta urinish', onClick: () => tries++ } })
  notify.success('Nusxalandi')
  expect(await texts()).toEqual(['Nusxalandi'])
  dismiss('Nusxalandi')
  expect(await texts()).toEqual(['Qaytarish yozilmadi'])
  shown[0]?.action?.onClick()
  dismiss('Qaytarish yozilmadi')
  expect([await texts(), tries]).toEqual([[], 1])
})

test('what has to be read stays until it is closed, also behind a newer message and over a restart', async () => {
  notifyUntilRead('warning', 'Avval yuborilgan yozuv saqlangan', 'Ikkinchi marta yozilmadi')
  notify.success('Nusxalandi')
  expect(await texts()).toEqual(['Nusxalandi'])
  dismiss('Nusxalandi')
  expect(shown).toMatchObject([{ text: 'Avval yuborilgan yozuv saqlangan', duration: Number.POSITIVE_INFINITY }])

  dismissToasts()
  showUnread()
  expect(await texts()).toEqual(['Avval yuborilgan yozuv saqlangan'])
  dismiss()
  showUnread()
  expect(await texts()).toEqual([])
})
