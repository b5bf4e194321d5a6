import { useState } from 'react'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { ReasonDialog } from '#/core/ui/ReasonDialog'
import { notify } from '#/core/ui/toast'
import { Section } from './Section'

const backendAnswer = () => new Promise((resolve) => setTimeout(resolve, 1000))

export function Corrections() {
  const [asking, setAsking] = useState(false)
  async function remove(reason: string) {
    await backendAnswer()
    notify.success("Xarajat o'chirildi", { description: reason })
    setAsking(false)
  }
  return (
    <Section title="Sabab bilan o'chirish">
      <Card>
        <Button variant="destructive" className="w-full" onClick={() => setAsking(true)}>
          Xarajatni o'chirish
        </Button>
      </Card>
      <ReasonDialog
        open={asking}
        onOpenChange={setAsking}
        title="Xarajatni o'chirish"
        description="Kommunal to'lov · 250 000 so'm"
        warning="Xarajat barcha hisobotlardan chiqariladi."
        confirmLabel="O'chirish"
        destructive
        onConfirm={remove}
      />
    </Section>
  )
}
