import { backendClient } from '#/core/backend/client'
import { changesOf, correctRow, RecordChanged } from '#/core/backend/correctRow'
import { logFailure } from '#/core/backend/requests'
import { compareWith, type Earlier, storeOnce } from '#/core/backend/storeOnce'
import type { Branch } from '../branchCards'

export type BranchEntry = Record<'nom' | 'lat' | 'lng' | 'work_start' | 'work_end', string>

export const emptyBranch: BranchEntry = { nom: '', lat: '', lng: '', work_start: '09:00', work_end: '18:00' }

export const toBranchEntry = ({ nom, lat, lng, work_start, work_end }: Branch): BranchEntry => ({
  nom,
  lat: String(lat || ''),
  lng: String(lng || ''),
  work_start: work_start?.slice(0, 5) || emptyBranch.work_start,
  work_end: work_end?.slice(0, 5) || emptyBranch.work_end,
})

const toRow = ({ nom, lat, lng, work_start, work_end }: BranchEntry) => ({
  nom: nom.trim(),
  lat: Number(lat) || 0,
  lng: Number(lng) || 0,
  work_start,
  work_end,
})

/** With `earlier`, an attempt had arrived before: `nom` is that of the branch that stands. */
type Stored = { ok: true; nom: string; earlier?: Earlier } | { ok: false; error?: string }

async function store(write: PromiseLike<Stored>): Promise<Stored> {
  try {
    return await write
  } catch (error) {
    logFailure('branches', error)
    return { ok: false, error: error instanceof RecordChanged ? error.message : undefined }
  }
}

export function addBranch(entry: BranchEntry, id: string, isRepeated: boolean): Promise<Stored> {
  const typed = toRow(entry)
  const insert = backendClient.from('branches').insert({ id, ...typed })
  const add = async (): Promise<Stored> => {
    await insert.throwOnError()
    return { ok: true, nom: typed.nom }
  }
  const find = async (): Promise<Stored | null> => {
    const { data } = await backendClient.from('branches').select('*').eq('id', id).maybeSingle().throwOnError()
    return data && { ok: true, nom: data.nom, earlier: compareWith(typed, toRow(toBranchEntry(data))) }
  }
  return store(storeOnce(add(), find, isRepeated))
}

export function changeBranch(seen: Branch, entry: BranchEntry): Promise<Stored> {
  const typed = toRow(entry)
  const changes = changesOf(typed, toRow(toBranchEntry(seen)), ['lat', 'lng'])
  return store(correctRow('branches', { id: seen.id }, seen, changes).then(() => ({ ok: true, nom: typed.nom })))
}
