// An iPhone in a pocket ends the process in which Safari keeps pictures and recordings. What the open page still holds of them is empty, and
// would be stored like that without a word.

const bytes = new WeakMap<Blob, ArrayBuffer>()

/** For what waits in a form until it is sent: the page itself remembers what it holds. */
export async function keepBytes<Kind extends Blob>(blob: Kind): Promise<Kind> {
  bytes.set(blob, await blob.arrayBuffer())
  return blob
}

/** The same picture or recording, also after that. */
export function renewBlob(blob: Blob): Blob {
  const kept = bytes.get(blob)
  return kept ? new Blob([kept], { type: blob.type }) : blob
}
