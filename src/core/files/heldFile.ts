/**
 * A picture or recording that waits: in a form until it is sent, or for the tap that shares it. It is no `Blob`, for an iPhone in a pocket
 * ends the process in which Safari keeps what is in those: the open page would store an empty file without a word.
 */
export type HeldFile = { bytes: ArrayBuffer; type: string }

export const holdFile = async (file: Blob): Promise<HeldFile> => ({ bytes: await file.arrayBuffer(), type: file.type })

/** For a moment: to show, share or cut it. */
export const asBlob = ({ bytes, type }: HeldFile): Blob => new Blob([bytes], { type })
