import { Plus, Trash2 } from 'lucide-react'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Logo } from '#/core/ui/Logo'
import { Spinner } from '#/core/ui/Spinner'
import { Section } from './Section'

export function Buttons() {
  return (
    <Section title="Tugmalar">
      <Card className="grid gap-3">
        <div className="grid grid-cols-2 gap-3">
          <Button>Saqlash</Button>
          <Button variant="quiet">Bekor qilish</Button>
          <Button variant="outline">
            <Plus aria-hidden /> Qo‘shish
          </Button>
          <Button variant="destructive">
            <Trash2 aria-hidden /> O‘chirish
          </Button>
          <Button busy>Saqlash</Button>
          <Button disabled>Saqlash</Button>
        </div>
        <div className="flex flex-wrap items-center gap-3">
          <Button size="small">Kirish</Button>
          <Button size="small" variant="quiet">
            Batafsil
          </Button>
          <Button size="icon" variant="outline" aria-label="Qo‘shish">
            <Plus aria-hidden />
          </Button>
          <Button variant="link" size="small">
            Parolni unutdingizmi?
          </Button>
        </div>
        <div className="flex items-center gap-4">
          <Logo size={48} />
          <Spinner label="Hisoblanmoqda" />
        </div>
      </Card>
    </Section>
  )
}
