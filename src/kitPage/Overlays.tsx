/*
 * Gathers the kit's overlays behind a row of buttons: dialog, alert, popover calendar, menu,
 * sheet, tooltip and toasts. The alert and the sheet are controlled by booleans held here, while
 * the payment dialog, popover and menu are opened by their own triggers with no state in this
 * code. Toast buttons call notify or toast directly from their click handlers, so they need a
 * toast host mounted elsewhere on the page. No action here changes data.
 */
import { CalendarDays, EllipsisVertical, Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import type { DateRange } from 'react-day-picker'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { Button } from '#/core/ui/Button'
import { Calendar } from '#/core/ui/Calendar'
import { Card } from '#/core/ui/Card'
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { Textarea } from '#/core/ui/form/Textarea'
import { Menu, MenuContent, MenuItem, MenuSeparator, MenuTrigger } from '#/core/ui/Menu'
import { Popover, PopoverContent, PopoverTrigger } from '#/core/ui/Popover'
import { Sheet } from '#/core/ui/Sheet'
import { Tooltip } from '#/core/ui/Tooltip'
import { notify, toast } from '#/core/ui/toast'
import { Section } from './Section'

/**
 * The alert and the sheet are rendered beside the card instead of inside it, as their openness
 * comes from state and they need no trigger around them. The menu items have no handlers, and the
 * action in the last toast does nothing when pressed.
 */
export function Overlays() {
  // Set by the question button and by the alert itself through onOpenChange. The confirm handler
  // also sets it to false, so confirming closes the alert without relying on the alert to do so.
  const [asking, setAsking] = useState(false)
  // Despite the name, this is whether the filter sheet is open; it holds no filter values. The
  // search input in the sheet is uncontrolled.
  const [filters, setFilters] = useState(false)
  // Months count from 0 in the Date constructor, so 11 is December and the range runs from 8 to 17
  // December 2026. The calendar's defaultMonth is set to the same month, so the range is in view
  // whatever the current date; change both together. The type admits undefined because a range
  // selection can be cleared.
  const [period, setPeriod] = useState<DateRange | undefined>({ from: new Date(2026, 11, 8), to: new Date(2026, 11, 17) })
  return (
    <Section title="Oynalar va xabarlar">
      <Card className="flex flex-wrap gap-3 *:flex-[1_1_45%]">
        <PaymentDialog />
        <Button variant="outline" onClick={() => setAsking(true)}>
          Savol
        </Button>
        <Popover>
          <PopoverTrigger asChild>
            <Button variant="outline">
              <CalendarDays aria-hidden /> Sana
            </Button>
          </PopoverTrigger>
          <PopoverContent aria-label="Sana" className="p-2">
            <Calendar mode="range" selected={period} onSelect={setPeriod} defaultMonth={new Date(2026, 11, 1)} />
          </PopoverContent>
        </Popover>
        <Menu>
          <MenuTrigger asChild>
            <Button variant="outline">
              <EllipsisVertical aria-hidden /> Amallar
            </Button>
          </MenuTrigger>
          <MenuContent align="end">
            <MenuItem>
              <Pencil aria-hidden /> Tahrirlash
            </MenuItem>
            <MenuSeparator />
            <MenuItem destructive>
              <Trash2 aria-hidden /> O‘chirish
            </MenuItem>
          </MenuContent>
        </Menu>
        <Button variant="outline" onClick={() => setFilters(true)}>
          Filtrlar
        </Button>
        <Tooltip text="Faqat sichqoncha bilan ko‘rinadi">
          <Button variant="outline">Izoh</Button>
        </Tooltip>
        <Button variant="quiet" onClick={() => notify.success('Saqlandi')}>
          Bajarildi
        </Button>
        <Button variant="quiet" onClick={() => notify.error('Bu amal uchun ruxsat yo‘q')}>
          Xatolik
        </Button>
        <Button
          variant="quiet"
          onClick={() => notify.warning('GPS signali yo‘qoldi', { description: 'Telefonni ochiq joyga olib chiqing' })}
        >
          Ogohlantirish
        </Button>
        <Button
          variant="quiet"
          onClick={() =>
            toast({ title: 'Yangi xabar', description: 'Dilnoza K. ta’til so‘radi', action: { label: 'Ochish', onClick() {} } })
          }
        >
          Xabar
        </Button>
      </Card>
      <AlertDialog
        open={asking}
        onOpenChange={setAsking}
        title="2 ta yozuv hali yuborilmadi"
        description="Hisobdan chiqsangiz, ular butunlay o‘chib ketadi. Avval internetga ulanib, yuborilishini kuting."
        confirmLabel="Chiqish"
        destructive
        onConfirm={() => setAsking(false)}
      />
      <Sheet open={filters} onOpenChange={setFilters} title="Filtrlar">
        <Field label="Qidirish">
          <Input placeholder="Ism yoki telefon" />
        </Field>
      </Sheet>
    </Section>
  )
}

/**
 * Needs no props or state from its parent, as the trigger and the close buttons live inside the
 * same Dialog. Both footer buttons are wrapped in DialogClose, so paying and cancelling do the
 * same thing: they close the dialog and read no field. The inputs are uncontrolled and include
 * several kinds in a row, which makes the content tall enough to try on a small screen. A real
 * submit would need its own handler, and closing would have to wait for the result.
 */
function PaymentDialog() {
  return (
    <Dialog>
      <DialogTrigger asChild>
        <Button variant="outline">To‘lov</Button>
      </DialogTrigger>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>To‘lov kiritish</DialogTitle>
          <DialogDescription>Farm Lyuks Invest · qarz 12 400 000 so‘m</DialogDescription>
        </DialogHeader>
        <Field label="Summa">
          <Input inputMode="numeric" placeholder="0" end="so'm" />
        </Field>
        <Field label="Hujjat raqami">
          <Input />
        </Field>
        <Field label="Qabul qiluvchi">
          <Input />
        </Field>
        <Field label="Izoh">
          <Textarea />
        </Field>
        <Field label="Telefon">
          <Input type="tel" />
        </Field>
        <DialogFooter>
          <DialogClose asChild>
            <Button variant="quiet">Bekor qilish</Button>
          </DialogClose>
          <DialogClose asChild>
            <Button>To‘lash</Button>
          </DialogClose>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
