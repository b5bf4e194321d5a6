/*
 * Shows a sale form with a branch select, money fields, a password field and a simulated save.
 * Submitting marks the form as checked, which lets the missing amount message appear, and starts
 * the save if there is an amount. The amount and the isSaving flag drive what the user sees; the
 * other fields take no part in the submit.
 */
import { Eye } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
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
  const [humo, setHumo] = useState('1800000')
  const [amount, setAmount] = useState('')
  const [branch, setBranch] = useState('')
  // Stays true after the first submit, so from then on the error follows the amount: it goes away
  // on typing and returns when the field is cleared.
  const [isChecked, setIsChecked] = useState(false)
  // Waits two seconds so that the busy button can be seen, then resolves without using the amount.
  const { save, isSaving } = useSaveOnce(async (_amount: string) => {
    await new Promise((resolve) => setTimeout(resolve, 2000))
    return { ok: true }
  })
  // Stops the browser from reloading the page. The form has noValidate, so the required field does
  // not block the submit event and this handler decides. The check tests for text, not size: the
  // string 0 counts as an amount.
  const submit = (event: FormEvent) => {
    event.preventDefault()
    setIsChecked(true)
    if (amount) void save(amount)
  }
  return (
    <Section title="Maydonlar">
      <form onSubmit={submit} noValidate className="grid gap-3">
        <Card className="grid gap-4">
          <Field label="Filial">
            <Select value={branch} onChange={setBranch} options={BRANCHES} />
          </Field>
          <Field label="Bank naqt puli">
            <Input defaultValue="4,250,000" inputMode="numeric" end="so'm" className="text-xl font-semibold" />
          </Field>
          <div className="grid grid-cols-2 gap-3">
            <Field label="Humo">
              <MoneyInput value={humo} onChange={setHumo} className="font-semibold" />
            </Field>
            <Field label="Ikkinchi kassa" hint="Faqat direktor kiritadi">
              <Input placeholder="0" disabled />
            </Field>
          </div>
          <Field label="Summa" required error={isChecked && !amount && 'Summani kiriting'}>
            <MoneyInput value={amount} onChange={setAmount} end="so'm" />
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
        <Button type="submit" busy={isSaving}>
          Saqlash
        </Button>
      </form>
    </Section>
  )
}
