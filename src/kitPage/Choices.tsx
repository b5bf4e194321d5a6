import { useState } from 'react'
import { Card } from '#/core/ui/Card'
import { Checkbox } from '#/core/ui/form/Checkbox'
import { RadioGroup } from '#/core/ui/form/RadioGroup'
import { Switch } from '#/core/ui/form/Switch'
import { Section } from './Section'

const SOURCES = [
  { value: 'branch', label: 'Filial kassasi', detail: 'Qoldiq 4 250 000 so‘m' },
  { value: 'director', label: 'Direktor' },
  { value: 'bank', label: 'Bank hisobi', disabled: true },
]

export function Choices() {
  const [remember, setRemember] = useState(true)
  const [daily, setDaily] = useState(true)
  const [source, setSource] = useState('branch')
  return (
    <Section title="Tanlovlar">
      <Card className="grid gap-1">
        <Checkbox checked={remember} onChange={setRemember} label="Eslab qolish" />
        <Checkbox checked={!remember} onChange={(off) => setRemember(!off)} label="Har safar so‘ralsin" detail="Umumiy telefonlar uchun" />
        <Checkbox checked disabled onChange={() => undefined} label="O‘zgartirib bo‘lmaydi" />
      </Card>
      <Card>
        <Switch checked={daily} onChange={setDaily} label="Kunlik hisobot" detail="Smena yopilgandan keyin direktorga yuboriladi" />
        <Switch checked={!daily} onChange={(off) => setDaily(!off)} label="Oylik" />
        <Switch checked={false} disabled onChange={() => undefined} label="SMS xabarlar" />
      </Card>
      <Card>
        <RadioGroup label="To‘lov manbai" value={source} onChange={setSource} options={SOURCES} />
      </Card>
    </Section>
  )
}
