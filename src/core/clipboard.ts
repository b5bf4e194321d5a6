/** Copies a text; rejects when the device refuses. */
export async function copyText(text: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text)
  } catch {
    copyThroughField(text)
  }
}

/** Older web views and pages over plain http have no clipboard, but can copy what is selected. */
function copyThroughField(text: string): void {
  const field = document.createElement('textarea')
  field.value = text
  field.readOnly = true // keeps the on-screen keyboard away
  field.style.position = 'fixed'
  field.style.opacity = '0'
  // Inside an open dialog the focus may not leave it, so the field goes there.
  const home = document.activeElement?.closest('[role="dialog"]') ?? document.body
  home.append(field)
  try {
    field.select()
    if (!document.execCommand('copy')) throw new Error('The clipboard refused the text')
  } finally {
    field.remove()
  }
}
