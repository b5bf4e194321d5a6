/*
 * Finds out whether a newer Android release exists and whether it may be installed. A check reads
 * the installed version, asks the sources in turn for a manifest, and takes the first that passes
 * validation. The resulting release is then compared by version code, and the outcome goes out
 * together with a report of the fetching. Failures travel as texts and null rather than
 * exceptions, so "nothing released" and "could not ask" stay apart. The only state kept between
 * checks is the time of the last one.
 */
import { CapacitorHttp } from '@capacitor/core'
import { buildSettings } from '#/core/backend/buildSettings'
import { parseUrl } from '#/core/backend/parseUrl'
import { isRecord } from '#/core/isRecord'
import { getInstalledVersion, getInstalledVersionSource, type InstalledVersion, type InstalledVersionSource } from './installedVersion'
import { isAndroidApp } from './platform'

export type AppRelease = {
  id: string
  platform: 'android'
  version_name: string
  /**
   * A positive whole number. This alone decides which version is newer; version_name is for
   * display.
   */
  version_code: number
  apk_url: string
  /**
   * Filled for each release that comes from a manifest; isInstallableRelease refuses null.
   */
  sha256: string | null
  release_notes: string | null
  /**
   * 0 when the manifest gives no number, and then no installed version is below it.
   */
  min_supported_version_code: number
  apk_size_bytes: number | null
  force_update: boolean
  is_active: true
  created_at: string
}

export type ManifestFetchReport = {
  /** A source answered with a document. */
  fetched: boolean
  /**
   * The status of the last source that answered: after a 404 from the first and no connection to
   * the second it is still 404.
   */
  httpStatus: number | null
  /**
   * Set only when no source gave a release; it joins the reasons of all of them.
   */
  rejectReason: string | null
  /** No source has a document: nothing was released yet, which is no failure. */
  notFound: boolean
}

type ReleaseComparison = {
  /**
   * "error" is set by checkForAppUpdate alone; the comparison itself knows nothing of the
   * fetching.
   */
  status: 'required' | 'available' | 'latest' | 'no_release' | 'error'
  updateAvailable: boolean
  current: InstalledVersion
  latest: AppRelease | null
  message: string
}

/**
 * The manifest report is null outside the Android application, where no source is asked.
 */
export type UpdateCheckResult = ReleaseComparison & { manifest: ManifestFetchReport | null; versionSource: InstalledVersionSource }

/** 1 when a is newer, -1 when it is older: 1.10.0 is newer than 1.9.3. */
export function compareVersionStrings(a: string, b: string): -1 | 0 | 1 {
  // parseInt reads the leading digits, so "2-beta" counts as 2, and a part without any counts as
  // 0.
  const numbers = (version: string) => version.split('.').map((part) => Number.parseInt(part, 10) || 0)
  const [left, right] = [numbers(a), numbers(b)]
  for (let i = 0; i < Math.max(left.length, right.length); i++) {
    // The shorter version is filled up with zeros: 1.1 equals 1.1.0.
    const difference = (left[i] ?? 0) - (right[i] ?? 0)
    if (difference !== 0) return difference > 0 ? 1 : -1
  }
  return 0
}

// Release manifest ---------------------------------------------------------------------------------------------------------

const BUCKET = '/storage/v1/object/public/app-updates/'

// Fixed by the build: whichever backend a device uses, it takes its updates from these two.
const SOURCES = [
  { label: 'Server', address: buildSettings.backendUrl },
  { label: 'GitHub', address: buildSettings.testBackendUrl },
].filter(({ address }) => address)

/**
 * In the order in which they are asked; a source without an address in the build is left out.
 */
export const UPDATE_MANIFEST_URLS = SOURCES.map(({ address }) => `${address}${BUCKET}latest.json`)

/** The address is compared as it will be called, so that no ".." leads out of the bucket. */
export function isAllowedApkUrl(value: unknown): value is string {
  const url = typeof value === 'string' && parseUrl(value)
  // The prefix ends with a slash, so a neighbouring folder whose name merely begins with
  // "app-updates" does not match.
  return !!url && SOURCES.some(({ address }) => url.href.startsWith(`${address}${BUCKET}`))
}

/**
 * 0 stands for "not valid", which works because real codes start at 1. The number 12 and the text
 * "12" both give 12; "12.5", -3 and true give 0.
 */
function readVersionCode(value: unknown): number {
  const code = typeof value === 'number' || typeof value === 'string' ? Number(value) : 0
  return Number.isInteger(code) && code > 0 ? code : 0
}

/** Why a manifest may not be used; null when it is sound. */
export function manifestRejectReason(manifest: unknown): string | null {
  // The first failing check gives the reason. This one must come first, because the others read
  // fields of the manifest.
  if (!isRecord(manifest)) return 'Manifest JSON emas'
  if (manifest.platform !== 'android') return `platform noto'g'ri: ${manifest.platform}`
  if (manifest.package !== buildSettings.appId) return `package mos emas: ${manifest.package}`
  if (!isAllowedApkUrl(manifest.apk_url)) return 'apk_url ruxsat etilmagan manzil'
  // Exactly 64 hex digits in either case, blanks around them allowed. A value that is not text
  // becomes an empty string and fails the pattern.
  if (!/^[0-9a-f]{64}$/i.test(typeof manifest.sha256 === 'string' ? manifest.sha256.trim() : '')) return "sha256 noto'g'ri"
  if (!readVersionCode(manifest.version_code)) return "version_code noto'g'ri"
  return typeof manifest.version_name === 'string' && manifest.version_name.trim() ? null : "version_name noto'g'ri"
}

/**
 * Both helpers check the type without converting: the text "10" yields the fallback, not 10.
 */
const numberOr = <T>(value: unknown, other: T) => (typeof value === 'number' ? value : other)
const textOr = <T>(value: unknown, other: T) => (typeof value === 'string' ? value : other)

export function parseUpdateManifest(manifest: unknown): AppRelease | null {
  // Everything below relies on this check: the address, fingerprint, code and name are known to be
  // valid, so the String calls only satisfy the types.
  if (!isRecord(manifest) || manifestRejectReason(manifest)) return null
  const versionName = String(manifest.version_name)
  const versionCode = readVersionCode(manifest.version_code)
  return {
    id: `github-${versionName}-${versionCode}`,
    platform: 'android',
    version_name: versionName.trim(),
    version_code: versionCode,
    apk_url: String(manifest.apk_url),
    sha256: String(manifest.sha256).trim(),
    release_notes: textOr(manifest.release_notes, null),
    min_supported_version_code: numberOr(manifest.min_supported_version_code, 0),
    apk_size_bytes: numberOr(manifest.apk_size_bytes, null),
    force_update: manifest.force_update === true,
    is_active: true,
    created_at: textOr(manifest.published_at, new Date().toISOString()),
  }
}

/**
 * Empty until the first check has finished; kept in memory, so it starts empty again with each
 * launch.
 */
let lastCheckAt = ''

export const getLastUpdateCheckAt = () => lastCheckAt

/** The release that one source offers, or the reason why it offers none. */
async function askSource(label: string, url: string, report: ManifestFetchReport): Promise<AppRelease | string> {
  try {
    // The changing query and the no-cache header keep a stored copy of an older manifest from
    // being returned.
    const { status, data } = await CapacitorHttp.get({
      url: `${url}?t=${Date.now()}`,
      headers: { Accept: 'application/json', 'Cache-Control': 'no-cache' },
      connectTimeout: 10_000,
      readTimeout: 10_000,
    })
    report.httpStatus = status
    // readManifest recognises a missing document by the ending "HTTP 404", so this wording must
    // not change alone.
    if (status !== 200) return `${label}: HTTP ${status}`
    report.fetched = true
    const manifest: unknown = typeof data === 'string' ? JSON.parse(data) : data
    // The parser says only that a manifest was refused, so the reason is worked out again for the
    // message.
    return parseUpdateManifest(manifest) ?? `${label}: ${manifestRejectReason(manifest)}`
  } catch (error) {
    // The error ends here and becomes a reason, so that the loop in readManifest can go on to the
    // next source.
    console.error('[update-manifest]', error)
    return `${label}: ulanib bo'lmadi`
  }
}

/** The report comes with the answer it tells of: checks may overlap. */
async function readManifest(): Promise<{ release: AppRelease | null; report: ManifestFetchReport | null }> {
  if (!isAndroidApp()) return { release: null, report: null }
  const report: ManifestFetchReport = { fetched: false, httpStatus: null, rejectReason: null, notFound: false }
  const reasons: string[] = []
  // One report passes through all sources. The first usable release wins, and a later source is
  // not asked whether it has a newer one.
  for (const { label, address } of SOURCES) {
    const answer = await askSource(label, `${address}${BUCKET}latest.json`, report)
    if (typeof answer !== 'string') return { release: answer, report }
    reasons.push(answer)
  }
  // Every source must say 404. With one 404 and one lost connection, a release may exist unseen,
  // so it is no "notFound". Without any source the list is empty and this holds as well.
  report.notFound = reasons.every((reason) => reason.endsWith('HTTP 404'))
  // Set even when notFound is true, so readers must look at notFound before they treat this as a
  // failure.
  report.rejectReason = `Yangilanish serveriga ulanib bo'lmadi (${reasons.join('; ')}). Internetni tekshirib, qayta urinib ko'ring.`
  return { release: null, report }
}

export const fetchUpdateManifest = async (): Promise<AppRelease | null> => (await readManifest()).release
export const loadUpdateManifest = fetchUpdateManifest

export function compareWithRelease(current: InstalledVersion, latest: AppRelease | null): ReleaseComparison {
  if (!latest) {
    return { status: 'no_release', updateAvailable: false, current, latest, message: 'Serverda hali versiya e’lon qilinmagan' }
  }
  // Equal codes count as up to date: with 9 installed, release 9 gives "latest" and release 10
  // goes on.
  if (latest.version_code <= current.version_code) {
    return { status: 'latest', updateAvailable: false, current, latest, message: 'Ilova eng so‘nggi versiyada' }
  }
  // Nobody outside the Android application is held up by a forced update.
  const isRequired = current.platform === 'android' && isForcedUpdate(latest, current.version_code)
  const message = `Yangi versiya mavjud: ${latest.version_name}`
  return { status: isRequired ? 'required' : 'available', updateAvailable: true, current, latest, message }
}

export async function checkForAppUpdate(): Promise<UpdateCheckResult> {
  const current = await getInstalledVersion()
  const { release, report } = await readManifest()
  // Marks the end of the attempt, whether or not a source could be reached.
  lastCheckAt = new Date().toISOString()
  const result = { ...compareWithRelease(current, release), manifest: report, versionSource: getInstalledVersionSource() }
  // A missing release is an error only on Android, and only if some source failed otherwise than
  // by 404. The status "no_release" from the comparison is then replaced.
  const failure = !release && current.platform === 'android' && !report?.notFound && report?.rejectReason
  return failure ? { ...result, status: 'error', message: failure } : result
}

/** Its address and its fingerprint are such that the phone may load it. */
export function isInstallableRelease({ apk_url, sha256 }: Pick<AppRelease, 'apk_url' | 'sha256'>): boolean {
  // A missing fingerprint fails as an empty string. Nothing is trimmed here: parseUpdateManifest
  // has done that already.
  return isAllowedApkUrl(apk_url) && /^[0-9a-f]{64}$/i.test(sha256 ?? '')
}

/** Whoever has this version may not go on working without the release. */
export function isForcedUpdate(
  { force_update, min_supported_version_code }: Pick<AppRelease, 'force_update' | 'min_supported_version_code'>,
  installedCode: number,
): boolean {
  // An installed code equal to the minimum is still supported: with a minimum of 10, version 9 is
  // forced and version 10 is not.
  return force_update || installedCode < min_supported_version_code
}

/** Why this release cannot be installed on this phone; null when it can. */
export function installBlockReason(release: AppRelease, current: InstalledVersion): string | null {
  const oldest = release.min_supported_version_code
  // The first obstacle found is the one reported, so the platform comes before anything about the
  // release. Whether the address lies in the bucket and the fingerprint is sound is left to
  // isInstallableRelease.
  if (current.platform !== 'android') return 'Yangilanish faqat Android ilovasi uchun mavjud'
  if (!release.apk_url) return 'APK yuklab olish manzili mavjud emas'
  if (!release.apk_url.startsWith('https://')) return 'APK manzili HTTPS bo‘lishi kerak'
  if (release.version_code <= current.version_code) return 'O‘rnatilgan versiya allaqachon yangiroq yoki teng'
  if (current.version_code < oldest) return `Ushbu yangilanish uchun kamida ${oldest}-versiya talab qilinadi`
  return null
}

// Texts ----------------------------------------------------------------------------------------------------------------------

const KB = 1024
/**
 * Units are steps of 1024, so 1536 bytes read as "1.5 KB".
 */
const MB = KB * 1024
const GB = MB * 1024

export function formatFileSize(bytes: number | null | undefined): string {
  // An unknown size, zero and a negative one all read as unknown.
  if (!bytes || bytes <= 0) return 'Noma’lum'
  if (bytes < KB) return `${bytes} B`
  if (bytes < MB) return `${(bytes / KB).toFixed(1)} KB`
  if (bytes < GB) return `${(bytes / MB).toFixed(1)} MB`
  return `${(bytes / GB).toFixed(2)} GB`
}

export function parseReleaseNotes(text: string | null | undefined): string[] {
  const lines = (text ?? '').split(/\r?\n/).map((line) => line.trim())
  // Removes one leading list mark, so "- Tezroq" becomes "Tezroq". Filtering comes last, because a
  // line with nothing but a mark is empty only then.
  return lines.map((line) => line.replace(/^[-*•]\s*/, '')).filter(Boolean)
}
