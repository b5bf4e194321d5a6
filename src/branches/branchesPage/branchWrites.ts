import { backendClient } from '#/core/backend/client'
import { messageOf, withTimeout } from '#/core/backend/requests'
import type { Branch } from '../branchCards'

export type BranchEntry = Record<'nom' | 'lat' | 'lng' | 'work_start' | 'work_end', string>

export const emptyBranch: BranchEntry = { nom: '', lat: '', lng: '', work_start: '09:00', work_end: '18:00' }

export const toBranchEntry = ({ nom, lat, lng, work_start, work_end }: Branch): BranchEntry => ({
  nom,
  lat: String(lat ?? ''),
  lng: String(lng ?? ''),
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

const TAKEN_KEY_CODE = '23505'

async function store(
  write: PromiseLike<{ data: unknown[] | null; error: { code: string; message: string } | null }>,
): Promise<{ ok: boolean }> {
  try {
    const { data, error } = await withTimeout(write)
    if (error) console.error('[branches] write failed:', error.message)
    // An attempt that got no answer had arrived, or the row rules let the change fall without a word.
    return { ok: error ? error.code === TAKEN_KEY_CODE : Boolean(data?.length) }
  } catch (error) {
    console.error('[branches] write failed:', messageOf(error))
    return { ok: false }
  }
}

export const addBranch = (id: string, entry: BranchEntry) =>
  store(
    backendClient
      .from('branches')
      .insert({ id, ...toRow(entry) })
      .select('id'),
  )

export const changeBranch = (id: string, entry: BranchEntry) =>
  store(backendClient.from('branches').update(toRow(entry)).eq('id', id).select('id'))
