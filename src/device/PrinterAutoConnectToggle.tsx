import { useState } from 'react'
import { Card } from '#/core/ui/Card'
import { Switch } from '#/core/ui/form/Switch'
import { getAutoConnect, setAutoConnect } from './btPrinter'
import { usePrinterWidth } from './printer/usePrinterStatus'

export function PrinterAutoConnectToggle() {
  const [isOn, setIsOn] = useState(getAutoConnect)
  const width = usePrinterWidth()

  function change(on: boolean) {
    setAutoConnect(on)
    setIsOn(on)
  }

  return (
    <Card className="grid content-start gap-2">
      <Switch
        checked={isOn}
        onChange={change}
        label={<span className="font-semibold">Avtomatik ulanish</span>}
        detail="Ilova ochilganda saqlangan printerga o'zi ulanadi"
      />
      <p className="flex justify-between gap-3 border-t pt-3">
        Qog'oz kengligi
        <span className="font-semibold">{width} mm</span>
      </p>
      <p className="text-ink-3 text-sm">Printer shu foydalanuvchi, shu qurilma va shu filial uchun alohida eslab qolinadi.</p>
    </Card>
  )
}
