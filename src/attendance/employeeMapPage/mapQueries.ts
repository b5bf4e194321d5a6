import { type QueryFunctionContext, queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { DAY_MS, type DateRange } from '#/core/days'
import { hasPassed } from '#/core/hasPassed'
import { APPLICANTS, scopeActiveStaff } from '#/core/session/staffScope'
import { dayBounds } from '#/core/tashkent'
import { backendNow } from '../capture/phoneClock'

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

const LIVE_LOOKBACK_MS = DAY_MS
const LIVE_RELOAD_MS = 30_000
const LIVE_LOG_LIMIT = 2000
/** In between only the last samples are read: all of them twice a minute would be 10 MB an hour. What a phone sends late comes then. */
const WHOLE_EVERY_MS = 10 * 60_000
const RECENT_MS = WHOLE_EVERY_MS + 5 * 60_000

const readSamples = async (since: number) => {
  const samples = backendClient
    .from('attendance_location_logs')
    .select('user_id, attendance_id, latitude, longitude, is_inside_radius, distance_from_branch, created_at')
    .gte('created_at', new Date(since).toISOString())
    .neq('latitude', 0)
  return (await samples.order('created_at', { ascending: false }).limit(LIVE_LOG_LIMIT).throwOnError()).data
}

type Samples = { logs: Awaited<ReturnType<typeof readSamples>>; wholeAt: number }

async function readLiveMap({ client, queryKey }: Pick<QueryFunctionContext, 'client' | 'queryKey'>) {
  const now = backendNow()
  const held = client.getQueryData<Samples>(queryKey)
  const known = held && !hasPassed(WHOLE_EVERY_MS, held.wholeAt, now) ? held : { logs: [], wholeAt: now }
  const since = now - (known === held ? RECENT_MS : LIVE_LOOKBACK_MS)
  const [staff, recent] = await Promise.all([readMapStaff(), readSamples(since)])
  const logs = [...recent, ...known.logs.filter(({ created_at }) => Date.parse(created_at) < since)]
  return { ...staff, logs, wholeAt: known.wholeAt }
}

export type LiveMapData = Awaited<ReturnType<typeof readLiveMap>>

/** With the samples of the last day, the newest first. */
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
