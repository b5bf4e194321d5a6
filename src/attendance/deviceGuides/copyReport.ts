import { copyText } from '#/core/clipboard'
import { notify } from '#/core/ui/toast'

export const copyReport = (text: string, done: string): Promise<void> =>
  copyText(text).then(
    () => notify.success(done),
    () => notify.error('Nusxalab bo‘lmadi'),
  )
