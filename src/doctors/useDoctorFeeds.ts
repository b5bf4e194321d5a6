import type { QueryKey } from '@tanstack/react-query'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'

/** Keeps a page current while colleagues pay a doctor, promise him something or move him to another branch. */
export function useDoctorFeeds(...keys: [QueryKey, ...QueryKey[]]): void {
  useRealtimeTable('doctors', keys)
  useRealtimeTable('doctor_bonus_payments', keys)
  useRealtimeTable('doctor_bonus_commitments', keys)
}
