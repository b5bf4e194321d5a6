import { ImageUp, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { messageOf } from '#/core/backend/requests'
import { todayYmd } from '#/core/days'
import { asBlob } from '#/core/files/heldFile'
import { toBase64 } from '#/core/files/shareFolder'
import { shrinkImage } from '#/core/files/shrinkImage'
import { hapticSuccess } from '#/core/haptics'
import { ActionBar } from '#/core/ui/ActionBar'
import { Button, buttonClasses } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { Select } from '#/core/ui/form/Select'
import { Switch } from '#/core/ui/form/Switch'
import { notify } from '#/core/ui/toast'
import { BluetoothPrinterCard } from './BluetoothPrinterCard'
import { printHybridReceipt } from './printHybridReceipt'
import { getReceiptSettings, type ReceiptPayload, type ReceiptSettings, saveReceiptSettings } from './thermalPrinter'

const TEXTS = [
  { name: 'companyName', label: 'Kompaniya nomi' },
  { name: 'subtitle', label: 'Subtitle' },
  { name: 'footerText', label: 'Footer matni' },
] as const

const WIDTHS = [
  { value: '58mm', label: '58mm (standart)' },
  { value: '80mm', label: '80mm (kengaytirilgan)' },
] as const

/** The look of receipts on this device. Nothing holds before one of the two buttons is pressed. */
export function ReceiptSettingsTab() {
  const [form, setForm] = useState(getReceiptSettings)
  const [isTesting, setIsTesting] = useState(false)
  const change = (changes: Partial<ReceiptSettings>) => setForm((current) => ({ ...current, ...changes }))

  function store(): boolean {
    const isStored = saveReceiptSettings(form)
    if (!isStored) notify.error("Saqlab bo'lmadi")
    return isStored
  }

  function save() {
    if (!store()) return
    hapticSuccess()
    notify.success('Chek sozlamalari saqlandi ✅')
  }

  async function test() {
    if (!store()) return
    setIsTesting(true)
    // A browser prints from another window, which comes a moment later: a second tap would print a second receipt.
    const opening = new Promise((resolve) => setTimeout(resolve, 1000))
    await Promise.all([printHybridReceipt(testReceipt(), { operationType: 'TEST CHEK' }), opening])
    setIsTesting(false)
  }

  return (
    <div className="grid gap-3">
      <div>
        <h2 className="text-lg">Chek sozlamalari</h2>
        <p className="text-ink-3 text-sm">Termal printer uchun kvitansiya sozlamalari</p>
      </div>
      <LogoCard logo={form.logoBase64} onChange={(logoBase64) => change({ logoBase64 })} />
      <Card className="grid gap-4">
        <h3 className="font-bold text-lg">Matn sozlamalari</h3>
        {TEXTS.map(({ name, label }) => (
          <Field key={name} label={label}>
            <Input value={form[name]} onChange={(event) => change({ [name]: event.target.value })} />
          </Field>
        ))}
      </Card>
      <Card className="grid gap-2">
        <h3 className="font-bold text-lg">Printer sozlamalari</h3>
        <Field label="Printer kengligi">
          <Select value={form.printerWidth} onChange={(printerWidth) => change({ printerWidth })} options={WIDTHS} />
        </Field>
        <Switch
          checked={form.autoPrint}
          onChange={(autoPrint) => change({ autoPrint })}
          label="Avtomatik chop etish"
          detail="Chek darhol chop etilsin"
        />
        <Switch
          checked={form.autoCut}
          onChange={(autoCut) => change({ autoCut })}
          label="Avtomatik kesish"
          detail="ESC/POS buyrug'i orqali"
        />
      </Card>
      <BluetoothPrinterCard />
      <ActionBar>
        <Button variant="outline" busy={isTesting} onClick={test}>
          HTML test (web)
        </Button>
        <Button onClick={save}>Saqlash</Button>
      </ActionBar>
    </div>
  )
}

const testReceipt = (): ReceiptPayload => ({
  operationType: 'Test chek',
  amount: 125_000,
  date: todayYmd(),
  comment: 'Bu test kvitansiyasi',
  details: [
    { label: 'Mijoz:', value: 'Test Mijoz' },
    { label: 'Filial:', value: 'Bosh filial' },
  ],
})

const MAX_FILE_BYTES = 10 * 1024 * 1024

function LogoCard({ logo, onChange }: { logo: string | null; onChange: (logo: string | null) => void }) {
  async function choose(file?: File) {
    if (!file) return
    if (file.size > MAX_FILE_BYTES) return notify.error("Rasm 10MB dan katta bo'lmasligi kerak")
    try {
      // The device keeps a few megabytes for everything.
      const small = await shrinkImage(file, { maxSide: 512, type: 'image/jpeg', quality: 0.85 })
      onChange(`data:image/jpeg;base64,${await toBase64(asBlob(small))}`)
    } catch (error) {
      notify.error(messageOf(error))
    }
  }

  return (
    <Card className="grid gap-3">
      <h3 className="font-bold text-lg">Logo</h3>
      <div className="flex flex-wrap items-center gap-3">
        <span className="grid h-20 w-32 shrink-0 place-items-center overflow-hidden rounded-field border text-ink-3 text-sm">
          {logo ? <img src={logo} alt="Logo" className="max-h-full max-w-full" /> : "Logo yo'q"}
        </span>
        <label className={buttonClasses({ variant: 'outline' }, 'cursor-pointer focus-within:outline-2')}>
          <ImageUp aria-hidden />
          Yuklash
          <input
            type="file"
            accept="image/*"
            className="sr-only"
            onChange={(event) => {
              const [file] = event.target.files ?? []
              event.target.value = '' // the same file may be chosen again
              void choose(file)
            }}
          />
        </label>
        {logo && (
          <Button variant="link" size="icon" aria-label="Logoni o'chirish" onClick={() => onChange(null)}>
            <Trash2 aria-hidden />
          </Button>
        )}
      </div>
    </Card>
  )
}
