import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { changesOf } from '#/core/backend/correctRow'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { Textarea } from '#/core/ui/form/Textarea'
import { Loaded } from '#/core/ui/Loaded'
import { Skeleton } from '#/core/ui/Skeleton'
import { notify, showError } from '#/core/ui/toast'
import { PlaceFields } from '../place/PlaceFields'
import { checkPlace, tidyPlace } from '../place/place'
import { BranchCode } from './BranchCode'
import { type PublicInfo, type PublicInfoEntry, publicInfoChanges, publicInfoQuery, savePublicInfo, toPublicInfoEntry } from './publicInfo'

/** What customers see of the branch, and the code that leads them there. */
export function BranchPublicInfoSettings({ branchId, nom }: { branchId: string; nom: string }) {
  const info = useQuery(publicInfoQuery(branchId))
  const waiting = <Skeleton className="h-96 rounded-card" />
  return (
    <Loaded query={info} waiting={waiting}>
      {(saved) =>
        saved ? (
          <>
            <PublicInfoForm branchId={branchId} saved={saved} />
            <BranchCode branchId={branchId} nom={nom} displayName={saved.display_name || nom} />
          </>
        ) : (
          waiting
        )
      }
    </Loaded>
  )
}

function PublicInfoForm({ branchId, saved }: { branchId: string; saved: PublicInfo }) {
  const client = useQueryClient()
  const [latest, setLatest] = useState(saved)
  const [seen, setSeen] = useState(saved)
  const [entry, setEntry] = useState(toPublicInfoEntry(saved))
  // What somebody else has changed comes in beside what is being typed. What is being typed he has not seen.
  if (saved !== latest) {
    setLatest(saved)
    const typed = changesOf(entry, toPublicInfoEntry(seen))
    const unseen = Object.keys(changesOf(typed, toPublicInfoEntry(saved))) as (keyof PublicInfo)[]
    setEntry({ ...toPublicInfoEntry(saved), ...typed })
    setSeen({ ...saved, ...Object.fromEntries(unseen.map((field) => [field, seen[field]])) })
  }
  const [mistakes, setMistakes] = useState<ReturnType<typeof checkPlace>>({})
  const { save, isSaving } = useSaveOnce(async (info: PublicInfoEntry) => {
    const changes = publicInfoChanges(seen, info)
    const result = await savePublicInfo(branchId, seen, changes)
    if (result.ok) setSeen((now) => ({ ...now, ...changes }))
    return result
  })

  async function submit() {
    const typed = { ...entry, ...tidyPlace(entry) }
    const found = checkPlace(typed)
    setEntry(typed)
    setMistakes(found)
    if (Object.keys(found).length > 0) return
    const result = await save(typed)
    if (!result) return
    if (result.ok) notify.success('Saqlandi — mijoz sahifasi yangilandi')
    else showError(`Saqlanmadi: ${result.error}`)
    void client.invalidateQueries({ queryKey: publicInfoQuery(branchId).queryKey })
  }

  const input = (name: keyof PublicInfoEntry) => ({
    value: entry[name],
    disabled: isSaving,
    onChange: (event: { target: { value: string } }) => setEntry({ ...entry, [name]: event.target.value }),
  })

  return (
    <Card className="grid gap-4">
      <h2>Mijozga ko‘rinadigan ma‘lumot</h2>
      <Field label="Filial nomi">
        <Input {...input('display_name')} />
      </Field>
      <Field label="Telefon">
        <Input type="tel" placeholder="+998 ..." {...input('phone')} />
      </Field>
      <Field label="Filial rasmi (URL)">
        <Input type="url" {...input('image_url')} />
      </Field>
      <Field label="Manzil">
        <Input {...input('address')} />
      </Field>
      <Field label="Ish vaqti">
        <Input placeholder="09:00 - 21:00, har kuni" {...input('work_hours_text')} />
      </Field>
      <div className="grid grid-cols-2 gap-3">
        <PlaceFields
          place={{ lat: entry.lat, lng: entry.lng }}
          onChange={(place) => {
            setEntry({ ...entry, ...place })
            setMistakes({})
          }}
          labels={{ lat: 'Kenglik (lat)', lng: 'Uzunlik (lng)' }}
          mistakes={mistakes}
          disabled={isSaving}
        />
      </div>
      <Field label="Biz haqimizda">
        <Textarea rows={4} placeholder="Qo‘shimcha ma‘lumot..." {...input('about_text')} />
      </Field>
      <Button busy={isSaving} onClick={() => void submit()}>
        {isSaving ? 'Saqlanmoqda...' : 'Saqlash'}
      </Button>
    </Card>
  )
}
