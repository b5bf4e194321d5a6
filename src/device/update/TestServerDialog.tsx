import { useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { getBackendUrl, isTestServerEnabled, TEST_BACKEND_URL } from '#/core/backend/remoteConfig'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { showError } from '#/core/ui/toast'
import { chooseTestServer } from '#/device/testServer'

/** For the product's own people: a director's phone can try what is not released yet. */
export function TestServerDialog({ open, onOpenChange }: { open: boolean; onOpenChange: (open: boolean) => void }) {
  const [choice, setChoice] = useState<boolean>()
  const isOn = isTestServerEnabled()
  async function choose(on: boolean) {
    setChoice(on)
    await chooseTestServer(on).catch((error) => showError(toFriendlyError(error)))
    setChoice(undefined)
  }
  return (
    <Dialog open={open} onOpenChange={(next) => choice === undefined && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Sinov serveri</DialogTitle>
          <DialogDescription>Tanlov faqat shu qurilmada saqlanadi. Qayta kirish talab qilinadi.</DialogDescription>
        </DialogHeader>
        <p className="wrap-anywhere">
          Hozirgi server: {getBackendUrl()}
          {isOn && ' (sinov rejimi)'}
        </p>
        <DialogFooter>
          <Button variant="outline" disabled={!isOn || choice !== undefined} busy={choice === false} onClick={() => void choose(false)}>
            Oddiy rejimga qaytish
          </Button>
          <Button disabled={isOn || choice !== undefined} busy={choice === true} onClick={() => void choose(true)}>
            <span className="min-w-0 wrap-anywhere">Bu qurilmani yangi serverga ({TEST_BACKEND_URL || '—'}) ulash</span>
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
