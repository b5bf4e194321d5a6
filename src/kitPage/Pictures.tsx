/*
 * Shows one photo list in three pickers: an editable one limited to four, and two fixed to the
 * running and failed upload states. The latter two receive the last photo through slice(-1), which
 * gives an empty list when no photos remain.
 */
import { useState } from 'react'
import { Card } from '#/core/ui/Card'
import { Field } from '#/core/ui/form/Field'
import { PhotoPicker } from '#/core/ui/form/PhotoPicker'
import type { Picture } from '#/core/ui/usePictureUrl'
import { Section } from './Section'

export function Pictures() {
  const [photos, setPhotos] = useState<Picture[]>(['/icon.svg'])
  return (
    <Section title="Rasmlar">
      <Card className="grid gap-3">
        <Field label="Faktura rasmlari" hint="Ko‘pi bilan 4 ta">
          <PhotoPicker pictures={photos} onChange={setPhotos} max={4} label="Faktura" />
        </Field>
        <PhotoPicker pictures={photos.slice(-1)} onChange={setPhotos} upload="running" />
        <PhotoPicker pictures={photos.slice(-1)} onChange={setPhotos} upload="failed" />
      </Card>
    </Section>
  )
}
