import { Eye } from 'lucide-react'
import { useState } from 'react'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { Select } from '#/core/ui/form/Select'
import { Textarea } from '#/core/ui/form/Textarea'
import { Notice } from '#/core/ui/Notice'
import { Section } from './Section'

const BRANCHES = [
  { value: '', label: 'Barcha filiallar' },
  { value: '1', label: 'Chilonzor', detail: 'Dilnoza K.' },
  { value: '2', label: 'Mirzo Ulug‘bek tumani, Buyuk ipak yo‘li' },
  { value: '3', label: 'Sergeli', disabled: true },
]

export function SaleForm() {
  const [branch, setBranch] = useState('')
  const { save, isSaving } = useSaveOnce(async (_branch: string) => {
    await new Promise((resolve) => setTimeout(resolve, 2000))
    return { ok: true }
  })
  return (
    <Section title="Maydonlar">
      <Card className="grid gap-4">
        <Field label="Filial">
          <Select value={branch} onChange={setBranch} options={BRANCHES} />
        </Field>
        <Field label="Bank naqt puli">
          <Input defaultValue="4,250,000" inputMode="numeric" end="so'm" className="text-xl font-semibold" />
        </Field>
        <div className="grid grid-cols-2 gap-3">
          <Field label="Humo">
            <Input defaultValue="1,800,000" inputMode="numeric" />
          </Field>
          <Field label="Ikkinchi kassa" hint="Faqat direktor kiritadi">
            <Input placeholder="0" disabled />
          </Field>
        </div>
        <Field label="Summa" error="Summani kiriting">
          <Input defaultValue="0" inputMode="numeric" end="so'm" />
        </Field>
        <Field label="Parol">
          <Input
            type="password"
            defaultValue="dorixona"
            end={
              <Button variant="link" size="icon" aria-label="Parolni ko‘rsatish" className="-mr-3 text-ink-3">
                <Eye aria-hidden />
              </Button>
            }
          />
        </Field>
        <Field label="Izoh">
          <Textarea placeholder="Nima uchun bu amalni bajaryapsiz?" />
        </Field>
      </Card>
      <Notice title="Smena 09:00 da yopiladi">Hozir kiritilgan savdo 30.12.2026 kuniga yoziladi.</Notice>
      <Button busy={isSaving} onClick={() => save(branch)}>
        Saqlash
      </Button>
    </Section>
  )
}
