/** Which version of the phone's app is the newest, which still runs, and what the user is told of it. */
import { isPlainMap } from '@/core/values/plainMap'

export type AppStore = 'testflight' | 'appstore' | 'apk' | 'play'

/** What the web service says. A build is the number by which one version is told from the next. */
export type AppVersionInfo = {
  /** Where the newest is to be had: always an address of "https". */
  readonly url: string
  readonly latest: number
  readonly latestName: string
  /** The oldest that may still run. */
  readonly min: number
  /** Kept as it was given. The verdict goes by `min` alone. */
  readonly mandatory: boolean
  readonly notes: string
  readonly store: AppStore
}

export type UpdateVerdict =
  { readonly kind: 'none' } | { readonly kind: 'optional' | 'mandatory'; readonly info: AppVersionInfo }

/** An answer as the phone keeps it, with its moment and the build that asked. */
export type CachedVersion = { readonly at: number; readonly build: number; readonly info: AppVersionInfo }

export const UPDATE_CHECK_EVERY_MS = 21_600_000

const CACHE_MS = 604_800_000

export const UPDATE_TITLE = 'تحديث جديد متاح'
export const UPDATE_REQUIRED_TITLE = 'يلزم تحديث التطبيق'
export const UPDATE_NOW = 'حدّث الآن'
export const UPDATE_REQUIRED_BODY = 'هذه النسخة لم تعد تعمل. حدّث التطبيق لتتابع عملك، ودفترك محفوظ كما هو.'
export const APK_HINT =
  'عند التثبيت قد يطلب الهاتف السماح بـ«تثبيت تطبيقات غير معروفة» للمتصفح. اسمح به مرة واحدة.'

const STORE_HINTS: ReadonlyMap<unknown, string> = new Map<AppStore, string>([
  ['testflight', 'يفتح TestFlight، ومنه اضغط «تحديث».'],
  ['appstore', 'يفتح صفحة التطبيق في App Store.'],
  ['play', 'يفتح صفحة التطبيق في Google Play.'],
  ['apk', APK_HINT],
])

const isStore = (value: unknown): value is AppStore => STORE_HINTS.has(value)

const textOf = (value: unknown, most: number) =>
  typeof value === 'string' ? value.trim().slice(0, most) : ''

function buildOf(value: unknown): number {
  const build = typeof value === 'number' || typeof value === 'string' ? Number(value) : 0
  return Number.isFinite(build) && build > 0 ? Math.trunc(build) : 0
}

/** Nothing for an answer whose link is not safe to open. */
export function parseAppVersion(answer: unknown): AppVersionInfo | undefined {
  if (!isPlainMap(answer)) return undefined
  const url = typeof answer.url === 'string' ? answer.url.trim() : ''
  if (!/^https:\/\/\S+$/i.test(url)) return undefined
  return {
    url,
    latest: buildOf(answer.latest),
    latestName: textOf(answer.latestName, 40),
    min: buildOf(answer.min),
    mandatory: answer.mandatory === true,
    notes: textOf(answer.notes, 280),
    store: isStore(answer.store) ? answer.store : 'apk',
  }
}

/** `putOff` is the newest build that the user has waved away. */
export function updateVerdict(
  info: AppVersionInfo | undefined,
  build: number,
  putOff: number | undefined,
): UpdateVerdict {
  if (!info || build <= 0) return { kind: 'none' }
  if (build < info.min) return { kind: 'mandatory', info }
  const isNews = info.latest > build && !(putOff && putOff >= info.latest)
  return isNews ? { kind: 'optional', info } : { kind: 'none' }
}

/** Also after a clock that was ahead has been set right. */
export function shouldCheck(last: number | undefined, now: number, forced = false): boolean {
  if (forced || !last || !Number.isFinite(last)) return true
  return now < last || now - last >= UPDATE_CHECK_EVERY_MS
}

/** Nothing for the answer to another build, or for one that is a week old. */
export function readCachedVersion(
  stored: string | undefined,
  build: number,
  now: number,
): CachedVersion | undefined {
  const cached = parsed(stored)
  if (!isPlainMap(cached) || typeof cached.at !== 'number' || cached.build !== build) return undefined
  const { at } = cached
  const info = parseAppVersion(cached.info)
  return info && at <= now && now - at <= CACHE_MS ? { at, build, info } : undefined
}

function parsed(text: string | undefined): unknown {
  try {
    return JSON.parse(text ?? 'null')
  } catch {
    return null
  }
}

/** Empty where the service names no build. */
export function versionLabel({ latest, latestName }: AppVersionInfo): string {
  if (latest <= 0) return ''
  return latestName ? `الإصدار ${latestName} (${latest})` : `الإصدار ${latest}`
}

export function storeHint(store: string): string {
  return STORE_HINTS.get(store) ?? APK_HINT
}
