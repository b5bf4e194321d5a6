import { FileSpreadsheet } from 'lucide-react'
import { callFunction } from '#/core/backend/callFunction'
import { findReason } from '#/core/backend/errors'
import { saveFile } from '#/core/files/saveFile'
import { SPREADSHEET_TYPE } from '#/core/files/spreadsheet'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { notify } from '#/core/ui/toast'

type Workbook = { success: boolean; base64: string; filename: string; rows: number; sheets: number }

async function exportEverything(): Promise<{ ok: true } | { ok: false; error: string }> {
  const answer = await callFunction<Partial<Workbook> | null>('telegram-backup', { action: 'excel' }, undefined, [
    'reason',
    'message',
    'error',
  ])
  if (!answer.ok) return answer
  const { success, base64, filename = 'Volmira.xlsx', rows, sheets } = answer.data ?? {}
  if (success !== true || !base64) return { ok: false, error: findReason(answer.data, ['reason', 'message']) || 'Fayl tayyorlanmadi' }
  const isSaved = await saveFile({ filename, data: base64, mimeType: SPREADSHEET_TYPE, isBase64: true })
  if (isSaved) notify.success(`Tayyor: ${rows} ta yozuv, ${sheets} ta varaq`)
  return { ok: true }
}

export function FullExcelExportCard() {
  const { save: run, isSaving: isRunning } = useSaveOnce(exportEverything)

  async function exportAll() {
    const result = await run(undefined)
    if (result && !result.ok) notify.error(`Excel yuklab bo'lmadi: ${result.error}`)
  }

  return (
    <Card className="grid gap-3">
      <h2 className="text-lg">Ma'lumotlarni yuklab olish</h2>
      <p className="text-ink-2">
        Savdo, xarajat, qarzlar, distribyutorlar, inkassatsiya, xodimlar, davomat, oyliklar — hammasi bitta Excel faylda, har bo'lim alohida
        varaqda.
      </p>
      <Button disabled={isRunning} onClick={exportAll} className="md:justify-self-start">
        <FileSpreadsheet aria-hidden />
        {isRunning ? 'Tayyorlanmoqda…' : "Barcha ma'lumotni Excel'ga yuklash"}
      </Button>
    </Card>
  )
}
