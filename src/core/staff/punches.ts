/** Punches: the events of the attendance clock, the devices that take them, and a manager's corrections. */
import { cleanText, type RecordId, type StoredRecord } from '@/core/records/record'
import type { IsoDay, IsoTime } from '@/core/values/days'
import { isFiniteNumber, roundHalfUp } from '@/core/values/numbers'
import { isLocalAt, localAtOf, localSeconds, normalizeLocalAt, type TripoliLocalTime } from './tripoliClock'

export type PunchSource = 'device' | 'file' | 'pull' | 'manual'

/** Never changed or deleted: a correction is an `AttendanceFix` beside it. */
export type Punch = StoredRecord & {
  /** On punches entered by hand. */
  readonly employeeId?: RecordId
  /** On a device's punches: the employee's number in that device. */
  readonly pin?: string
  /** As the device's or the user's clock gave it; `punchClockAt` corrects it. */
  readonly at: TripoliLocalTime
  readonly atUtc?: IsoTime
  readonly source: PunchSource
  /** The device's code for the key pressed: 0, 3 and 4 arrive; 1, 2 and 5 leave. */
  readonly state?: number
  /** How far the device's clock ran ahead; negative when it ran behind. */
  readonly clockOffsetSec?: number
  readonly deviceSn?: string
  readonly note?: string
}

export type DayMark = 'excused' | 'mission' | 'absent' | 'present'

export type Correction =
  | { readonly kind: 'addPunch'; readonly at: TripoliLocalTime }
  | { readonly kind: 'voidPunch'; readonly punchId: RecordId }
  | { readonly kind: 'markDay'; readonly mark: DayMark }
  // Without `minutes`, all the overtime of the day is approved.
  | { readonly kind: 'approveOvertime'; readonly minutes?: number }

/** A manager's correction of one day. It is added or removed whole, never edited. */
export type AttendanceFix = StoredRecord &
  Correction & { readonly employeeId: RecordId; readonly day: IsoDay; readonly reason: string }

export type DeviceBrand = 'zkteco' | 'hikvision' | 'suprema' | 'anviz' | 'other'

/** How a device's punches arrive: sent by itself, read over the shop's network, or carried in a file. */
export type DeviceDoor = 'push' | 'pull' | 'file'

/** A fingerprint clock; its id is its serial number. The app only reads these records. */
export type AttendanceDevice = StoredRecord & {
  readonly name: string
  /** Absent counts as "other". */
  readonly brand?: DeviceBrand
  readonly model?: string
  /** Absent counts as "push". */
  readonly door?: DeviceDoor
  readonly branch?: string
  /** With `port`, where a "pull" device answers. */
  readonly host?: string
  readonly port?: number
  readonly lastSeenAt?: IsoTime
  readonly lastPunchAt?: IsoTime
  /** At the last contact. */
  readonly clockOffsetSec?: number
  readonly firmware?: string
  readonly userCount?: number
  readonly logCount?: number
}

export const PUNCH_SOURCE_LABEL: Readonly<Record<PunchSource, string>> = {
  device: 'جهاز البصمة',
  file: 'ملف من الجهاز',
  pull: 'سحب من الجهاز',
  manual: 'يدوي',
}

/** A device's clock that is off by no more than this counts as right. */
export const CLOCK_DRIFT_SEC = 60

// Everything that writes punches, inside the app or not, must reach the same id: these never change.
const FNV_PRIME = 16_777_619
const FNV_BASES = [2_166_136_261, 84_696_351]

/** 32-bit FNV-1a over code units, as eight hexadecimal digits. */
function hashOf(text: string, basis: number): string {
  let hash = basis
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), FNV_PRIME)
  return (hash >>> 0).toString(16).padStart(8, '0')
}

/** Made from who, when and where alone, so that a punch delivered twice lands on one record. */
export function punchId(punch: Pick<Punch, 'pin' | 'employeeId' | 'at' | 'deviceSn' | 'source'>): RecordId {
  const pin = cleanText(punch.pin)
  const who = pin ? `pin:${pin}` : `emp:${punch.employeeId ?? ''}`
  const when = normalizeLocalAt(punch.at) ?? punch.at
  const where = cleanText(punch.deviceSn) ?? (punch.source === 'manual' ? 'manual' : '')
  return `pn_${FNV_BASES.map((basis) => hashOf(`${who}|${when}|${where}`, basis)).join('')}`
}

/** The true time of a punch whose device ran ahead or behind; any other stays exactly as stored. */
export function punchClockAt({ at, clockOffsetSec }: Pick<Punch, 'at' | 'clockOffsetSec'>): TripoliLocalTime {
  if (!isFiniteNumber(clockOffsetSec) || Math.abs(clockOffsetSec) <= CLOCK_DRIFT_SEC) return at
  const seconds = localSeconds(at)
  return seconds === null ? at : localAtOf(seconds - roundHalfUp(clockOffsetSec))
}

export function readablePunch(punch: Pick<Punch, 'at'>): boolean {
  return isLocalAt(punch.at)
}
