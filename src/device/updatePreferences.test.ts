import { beforeEach, expect, test } from 'vitest'
import { buildSettings } from '#/core/backend/buildSettings'
import { isForcedUpdate, isInstallableRelease } from './releases'
import {
  AUTO_UPDATE_KEYS,
  getReadyUpdate,
  isAutoUpdateCheckDue,
  isAutoUpdateEnabled,
  isUpdateSnoozed,
  markAutoUpdateCheck,
  setReadyUpdate,
  snoozeUpdate,
} from './updatePreferences'

beforeEach(() => localStorage.clear())

const HOUR = 3600_000
const now = Date.parse('2026-09-10T09:00:00Z')

test('a check is due on a new phone, and again after six hours', () => {
  expect(isAutoUpdateCheckDue(now)).toBe(true)
  markAutoUpdateCheck(now)
  expect([isAutoUpdateCheckDue(now + 6 * HOUR - 1), isAutoUpdateCheckDue(now + 6 * HOUR)]).toEqual([false, true])
})

test('one release is put off for a day', () => {
  snoozeUpdate(12, now)
  expect([isUpdateSnoozed(12, now + 24 * HOUR - 1), isUpdateSnoozed(12, now + 24 * HOUR), isUpdateSnoozed(13, now)]).toEqual([
    true,
    false,
    false,
  ])
})

test('a clock that ran ahead puts no update off', () => {
  markAutoUpdateCheck(now + 9000 * HOUR)
  snoozeUpdate(12, now + 9000 * HOUR)
  expect([isAutoUpdateCheckDue(now), isUpdateSnoozed(12, now)]).toEqual([true, false])
})

test('what cannot be read counts as missing, and what is missing leaves nothing behind', () => {
  localStorage.setItem(AUTO_UPDATE_KEYS.enabled, '{')
  expect(isAutoUpdateEnabled()).toBe(true)
  setReadyUpdate({ code: 12, path: '/a.apk' })
  expect(getReadyUpdate()).toEqual({ code: 12, path: '/a.apk' })
  setReadyUpdate(null)
  expect(localStorage.getItem(AUTO_UPDATE_KEYS.ready)).toBeNull()
})

const apk = `${buildSettings.backendUrl}/storage/v1/object/public/app-updates/a.apk`
const print = 'aB'.repeat(32)

test.each([
  [apk, print, true],
  [apk, print.slice(1), false],
  [apk, `${print} `, false],
  [apk, null, false],
  [`${buildSettings.backendUrl}/a.apk`, print, false],
])('release at %s with the fingerprint %s can be installed: %s', (apk_url, sha256, can) => {
  expect(isInstallableRelease({ apk_url, sha256 })).toBe(can)
})

test.each([
  [false, 9, 8, true],
  [false, 9, 9, false],
  [true, 0, 9, true],
])('forced %s, from %i on, installed %i: must update %s', (force_update, min_supported_version_code, installed, must) => {
  expect(isForcedUpdate({ force_update, min_supported_version_code }, installed)).toBe(must)
})
