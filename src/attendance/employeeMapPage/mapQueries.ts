import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { DateRange } from '#/core/days'
import { APPLICANTS, scopeActiveStaff } from '#/core/session/staffScope'
import { dayBounds } from '#/core/tashkent'

/** Everybody who works for the business, and the places of all branches. */
async function readMapStaff() {
  const staff = scopeActiveStaff(backendClient.from('profiles').select('user_id, ism, branch_id'))
  const [people, branches] = await Promise.all([
    staff.not('status', 'in', APPLICANTS).order('ism').throwOnError(),
    backendClient.from('branches').select('id, nom, lat, lng').order('nom').throwOnError(),
  ])
  return { people: people.data, branches: branches.data }
}

export type MapStaff = Awaited<ReturnType<typeof readMapStaff>>
export type MapPerson = MapStaff['people'][number]
export type MapBranch = MapStaff['branches'][number]

export const mapStaffQuery = queryOptions({ queryKey: ['staffMap', 'staff'], queryFn: readMapStaff, staleTime: 0 })

const LIVE_RELOAD_MS = 30_000

async function readLiveMap() {
  const columns = 'user_id, latitude, longitude, is_inside_radius, distance_from_branch, created_at'
  const [staff, positions] = await Promise.all([readMapStaff(), backendClient.rpc('last_positions').select(columns).throwOnError()])
  return { ...staff, positions: positions.data }
}

export type LiveMapData = Awaited<ReturnType<typeof readLiveMap>>

/** With the last position of each person since yesterday. */
export const liveMapQuery = queryOptions({
  queryKey: ['staffMap', 'live'],
  queryFn: readLiveMap,
  staleTime: 0,
  refetchInterval: LIVE_RELOAD_MS,
})

export const HISTORY_LOG_LIMIT = 500

async function readLocationHistory(userId: string, { from, to }: DateRange) {
  const bounds = dayBounds(from, to)
  const { data } = await backendClient
    .from('attendance_location_logs')
    .select('*')
    .eq('user_id', userId)
    .gte('created_at', bounds.from)
    .lte('created_at', bounds.to)
    .order('created_at')
    .limit(HISTORY_LOG_LIMIT)
    .throwOnError()
  return data
}

export type LocationLog = Awaited<ReturnType<typeof readLocationHistory>>[number]

/** Where somebody's phone was, the earliest sample first. */
export const locationHistoryQuery = (userId: string, range: DateRange) =>
  queryOptions({
    queryKey: ['staffMap', 'history', userId, range],
    queryFn: () => readLocationHistory(userId, range),
    enabled: userId !== '',
    staleTime: 0,
  })

async function readSignalGaps(userId: string, { from, to }: DateRange) {
  const bounds = dayBounds(from, to)
  const { data } = await backendClient
    .from('attendance_signal_gaps')
    .select('id, started_at, ended_at, minutes')
    .eq('user_id', userId)
    .gte('started_at', bounds.from)
    .lte('started_at', bounds.to)
    .order('started_at')
    .throwOnError()
  return data
}

/** When nobody knew where his phone was. */
export const signalGapsQuery = (userId: string, range: DateRange) =>
  queryOptions({
    queryKey: ['staffMap', 'gaps', userId, range],
    queryFn: () => readSignalGaps(userId, range),
    enabled: userId !== '',
    staleTime: 0,
  })
