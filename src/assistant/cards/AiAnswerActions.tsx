import { FileSpreadsheet, Share2 } from 'lucide-react'
import { useContext, useState } from 'react'
import { saveSpreadsheet } from '#/core/files/spreadsheet'
import { Button } from '#/core/ui/Button'
import { notify } from '#/core/ui/toast'
import { shareContent } from '#/device/share'
import type { AnswerData } from '../assistantAnswer'
import { shareText, workbookName, workbookRows } from './answerRules'
import { AiSignalContext } from './signalContext'

export function AiAnswerActions({ data }: { data: AnswerData }) {
  const signal = useContext(AiSignalContext)
  const [isSaving, setIsSaving] = useState(false)

  async function save() {
    signal('positive', { action: 'export' })
    setIsSaving(true)
    await saveWorkbook(data).catch((error) => {
      console.error('[assistant] workbook', error)
      notify.error("Excel yaratib bo'lmadi")
    })
    setIsSaving(false)
  }
  function share() {
    signal('positive', { action: 'share' })
    void shareContent({ title: data.title, text: shareText(data) })
  }

  return (
    <div className="flex flex-wrap gap-2">
      <Button variant="outline" size="small" busy={isSaving} onClick={save} className="flex-auto">
        <FileSpreadsheet aria-hidden />
        Excel ga yuklab olish
      </Button>
      <Button variant="outline" size="small" onClick={share} className="flex-auto">
        <Share2 aria-hidden />
        Ulashish
      </Button>
    </div>
  )
}

const saveWorkbook = async (data: AnswerData) => saveSpreadsheet(workbookName(data.title), [{ name: 'Natija', ...workbookRows(data) }])
