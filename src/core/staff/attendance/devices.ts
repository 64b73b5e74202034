/** Fingerprint clocks: how they deliver their punches, what their record must hold, and how they are doing. */
import { groupedBy, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import type { HrFile } from '@/core/staff/hrFile'
import {
  type AttendanceDevice,
  CLOCK_DRIFT_SEC,
  type DeviceBrand,
  type DeviceDoor,
  type Punch,
} from '@/core/staff/punches'
import { isLocalAt, tripoliToUtc } from '@/core/staff/tripoliClock'
import { compareNames } from '@/core/values/arabicText'
import { DAY_MS, type IsoTime } from '@/core/values/days'
import { isFiniteNumber, isWholeBetween, roundHalfUp } from '@/core/values/numbers'
import { toLatinDigits } from '@/core/values/typedNumbers'
import { minutesPhrase } from './dayLabel'
import { latestOf, punchesByEmployee } from './punchOwners'

/**
 * The brands that deviceProblem accepts; a brand outside this list is refused before its doors are
 * looked at.
 */
export const DEVICE_BRANDS: readonly DeviceBrand[] = ['zkteco', 'hikvision', 'suprema', 'anviz', 'other']

export const DEVICE_BRAND_LABEL: Readonly<Record<DeviceBrand, string>> = {
  zkteco: 'ZKTeco',
  hikvision: 'Hikvision',
  suprema: 'Suprema',
  anviz: 'Anviz',
  other: 'جهاز آخر',
}

/**
 * Its keys also serve as the list of known doors when deviceProblem checks one.
 */
export const DEVICE_DOOR_LABEL: Readonly<Record<DeviceDoor, string>> = {
  push: 'يرسل للإنترنت بنفسه',
  pull: 'من برنامج ويندوز على نفس الشبكة',
  file: 'من ملف USB',
}

export const DEVICE_DOOR_SHORT: Readonly<Record<DeviceDoor, string>> = {
  push: 'يرسل بنفسه',
  pull: 'سحب عبر الشبكة',
  file: 'ملف USB',
}

export const DEVICE_DOOR_HINT: Readonly<Record<DeviceDoor, string>> = {
  push: 'الجهاز يرسل كل بصمة إلى سابرل وحده، دون كمبيوتر. يحتاج قائمة «ADMS» أو «Cloud Server» في الجهاز.',
  pull: 'برنامج سابرل على ويندوز يقرأ الجهاز عبر الشبكة الداخلية، ويعمل دون إنترنت.',
  file: 'تنزّل البصمات من الجهاز إلى فلاشة، ثم تستوردها هنا. يصلح لكل الأجهزة.',
}

/** What a device tells of itself at each contact. */
export const DEVICE_HEALTH_KEYS = [
  'lastSeenAt',
  'lastPunchAt',
  'clockOffsetSec',
  'firmware',
  'userCount',
  'logCount',
] as const satisfies readonly (keyof AttendanceDevice)[]

/**
 * Any brand other than these two can only be imported from a file, and deviceProblem refuses its
 * other doors.
 */
export function doorsFor(brand: DeviceBrand): readonly DeviceDoor[] {
  return brand === 'zkteco' || brand === 'hikvision' ? ['push', 'pull', 'file'] : ['file']
}

export function defaultPort(brand: DeviceBrand): number {
  return brand === 'hikvision' ? 80 : 4370
}

/** A serial number as it is stored, or null. */
export function cleanDeviceSn(text: string): string | null {
  // White space goes even from the middle, and Arabic digits turn Latin, so ' ab 12٣ ' becomes
  // 'AB123'. Fewer than 4 or more than 40 characters, or a dot, give null.
  const serial = toLatinDigits(text).replace(/\s/g, '').toUpperCase()
  return /^[A-Z0-9_-]{4,40}$/.test(serial) ? serial : null
}

/**
 * Case matters: 'FILE-1' is not such an id, so these ids must never be put in capitals.
 */
const isFileId = (id: string) => id.startsWith('file-')

/** By this, a device's record is looked up. */
export function deviceSnKey(text: string): string | null {
  // Looser than cleanDeviceSn: inner spaces and dots stay, and only an empty text gives null. A
  // file id keeps its case, or it would no longer match the record stored under it.
  const key = toLatinDigits(text).trim()
  return (isFileId(key) ? key : key.toUpperCase()).slice(0, 60) || null
}

export type DeviceInput = Pick<AttendanceDevice, 'name' | 'model' | 'branch' | 'host' | 'port'> & {
  readonly id?: RecordId
  readonly brand?: DeviceBrand
  readonly door?: DeviceDoor
}

/**
 * Gives the first problem found, or null. The order matters: the brand and door must be known
 * before doorsFor is asked whether they go together.
 */
export function deviceProblem(
  { id, name, brand, door, host, port }: DeviceInput,
  devices: Rows<AttendanceDevice>,
  adding: boolean,
): string | null {
  if (!cleanText(name)) return 'اكتب اسمًا للجهاز، مثل «جهاز المدخل».'
  if (!brand || !DEVICE_BRANDS.includes(brand)) return 'اختر نوع الجهاز.'
  if (!door || !(door in DEVICE_DOOR_LABEL)) return 'اختر كيف تصل البصمات.'
  if (!doorsFor(brand).includes(door)) return 'هذا النوع من الأجهزة يُستورد من ملف فقط.'
  // A file device may come without an id. One that pushes or is pulled must name its serial
  // number.
  if (id || door !== 'file') {
    // The id is only tested here, not rewritten, so the caller should pass it in the form in which
    // it will be stored.
    const isKnownKind = id && ((door === 'file' && isFileId(id)) || cleanDeviceSn(id))
    if (!isKnownKind) return 'اكتب الرقم التسلسلي للجهاز كما يظهر في قائمته (حروف وأرقام لاتينية).'
    // A record without a name does not block adding: the device may be named now. The ids are
    // compared exactly, so a different case counts as a different device.
    const isTaken = devices?.some((device) => device.id === id && cleanText(device.name))
    // Asked only when adding, since a device being edited would find its own record.
    if (adding && isTaken) return 'هذا الجهاز مضاف من قبل.'
  }
  return door === 'pull' ? addressProblem(host, port) : null
}

function addressProblem(host: string | undefined, port: number | undefined): string | null {
  const address = cleanText(host)
  if (address && !/^[A-Za-z0-9.-]{1,253}$/.test(address))
    return 'عنوان الجهاز غير صحيح. اكتبه مثل 192.168.1.201.'
  // The port may be left out; 70 000 is refused because ports end at 65 535.
  return port === undefined || isWholeBetween(port, 1, 65_535) ? null : 'رقم المنفذ بين 1 و65535.'
}

/**
 * Expects input that deviceProblem has passed.
 */
export function deviceRecord(
  id: RecordId,
  { name, brand, door, model, branch, host, port }: DeviceInput,
  stored: AttendanceDevice | undefined,
  now: IsoTime,
): AttendanceDevice {
  const isPulled = door === 'pull'
  // What is stored comes first, so fields the input does not carry, such as the last contact,
  // survive an edit. Host and port are then set to undefined unless the device is pulled, which
  // overrides the stored ones and lets withoutAbsent drop them.
  return withoutAbsent({
    ...stored,
    id,
    name: name.trim().slice(0, 80),
    brand,
    door,
    model: cleanText(model)?.slice(0, 60),
    branch: cleanText(branch)?.slice(0, 60),
    host: isPulled ? cleanText(host) : undefined,
    port: isPulled ? port : undefined,
    createdAt: stored?.createdAt ?? now,
  })
}

/**
 * A record without a door counts as one that pushes, and is thus expected to call in daily.
 */
export function deviceDoor({ door = 'push' }: Pick<AttendanceDevice, 'door'>): DeviceDoor {
  return door
}

export function deviceBrand({ brand = 'other' }: Pick<AttendanceDevice, 'brand'>): DeviceBrand {
  return brand
}

export function deviceName({ id, name }: Pick<AttendanceDevice, 'id' | 'name'>): string {
  return cleanText(name) ?? `جهاز ${id}`
}

/** By how many seconds the clock is off, when that is worth a word. */
export function driftOf({ clockOffsetSec }: Pick<AttendanceDevice, 'clockOffsetSec'>): number | null {
  // An offset of exactly CLOCK_DRIFT_SEC is still tolerated, and a missing one gives null. The
  // sign survives: above zero, the clock is ahead.
  const isOff = isFiniteNumber(clockOffsetSec) && Math.abs(clockOffsetSec) > CLOCK_DRIFT_SEC
  return isOff ? roundHalfUp(clockOffsetSec) : null
}

/**
 * Arabic has a word of its own for one hour and for two, takes the plural from 3 to 10 and the
 * singular again from 11 on.
 */
function hoursPhrase(hours: number): string {
  if (hours === 1) return 'ساعة'
  if (hours === 2) return 'ساعتين'
  return hours <= 10 ? `${hours} ساعات` : `${hours} ساعة`
}

export function driftLabel(seconds: number): string {
  // Rounded to minutes before the hours are split off, so 3 599 seconds become one hour and not 60
  // minutes. For -3 700 the total is 62: one hour and two minutes.
  const total = roundHalfUp(Math.abs(seconds) / 60)
  const [hours, minutes] = [Math.floor(total / 60), total % 60]
  const phrases = [hours > 0 && hoursPhrase(hours), minutes > 0 && minutesPhrase(minutes)].filter(Boolean)
  // Under half a minute both phrases fall away, and one minute is said instead, so that the
  // sentence never ends without an amount.
  return `ساعة الجهاز ${seconds > 0 ? 'متقدمة' : 'متأخرة'} ${phrases.join(' و') || minutesPhrase(1)}`
}

/** Only a device that sends by itself is expected to call in every day. */
export function deviceSeenState(
  device: Pick<AttendanceDevice, 'door' | 'lastSeenAt'>,
  now: IsoTime,
): 'never' | 'stale' | 'fresh' {
  if (!device.lastSeenAt) return 'never'
  const silentMs = Date.parse(now) - Date.parse(device.lastSeenAt)
  // Exactly 24 hours of silence is still fresh. A pulled or file device is fresh however long ago
  // it was seen.
  return deviceDoor(device) === 'push' && silentMs > DAY_MS ? 'stale' : 'fresh'
}

export type DeviceSummary = {
  readonly device: AttendanceDevice
  readonly punches: number
  /** How many of its numbers are nobody's. */
  readonly unknownPins: number
  readonly lastPunchAt?: IsoTime
  readonly drift?: number
}

const punchesByDevice = groupedBy(({ deviceSn }: Punch) => deviceSn || undefined)

/**
 * The instant recorded with the punch wins over one worked out from local time. An unreadable time
 * gives an empty text, which latestOf passes over.
 */
function instantOf({ at, atUtc }: Punch): IsoTime {
  return atUtc ?? (isLocalAt(at) ? tripoliToUtc(at) : '')
}

export function deviceSummaries(
  devices: readonly AttendanceDevice[],
  punches: Rows<Punch>,
  files: Rows<HrFile>,
): DeviceSummary[] {
  // Found once for all the devices: the punches whose number belongs to no employee, or is claimed
  // by two.
  const strangers = punchesByEmployee(punches, files).unknown
  return devices
    .map((device): DeviceSummary => {
      const his = punchesByDevice(punches).get(device.id) ?? []
      // Kept to this device, since the same number on another device may be another person.
      // Repeats are dropped by the Set below, so five punches of one stranger count as one number.
      const pins = strangers.flatMap(({ deviceSn, pin }) => (deviceSn === device.id && pin ? [pin] : []))
      // The device may have reported a later punch than those at hand, so both are weighed. They
      // are compared as text, which needs times written alike.
      const last = latestOf([device.lastPunchAt ?? '', ...his.map(instantOf)])
      return withoutAbsent({
        device,
        punches: his.length,
        unknownPins: new Set(pins).size,
        lastPunchAt: last || undefined,
        drift: driftOf(device) ?? undefined,
      })
    })
    .sort((a, b) => compareNames(deviceName(a.device), deviceName(b.device)))
}
