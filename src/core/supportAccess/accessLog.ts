/** The log of all that the support team did in a business, told to its owner in one sentence a row. */
import { ACTIVITY_KINDS } from '@/core/activity/kinds'
import { cleanText } from '@/core/records/record'
import { roleLabelOf } from '@/core/team/membership'
import { isolate } from '@/core/values/arabicText'
import { counted, NOUNS, type NounForms } from '@/core/values/counted'
import type { IsoTime } from '@/core/values/days'
import { roundHalfUp } from '@/core/values/numbers'
import { asRole, type SupportBasis, type SupportMember } from './access'

/**
 * `event` picks the sentence, and the other fields fill it. Only `event` and `at` are certain to
 * be there, so each sentence needs wording for whatever it finds missing.
 */
export type SupportLogRow = {
  readonly event: string
  readonly at: IsoTime
  /** The latest time of a row that stands for several openings. */
  readonly lastAt?: IsoTime
  /** The access to which it belongs. */
  readonly sid?: string
  readonly adminName?: string
  readonly coll?: string
  /** A word for a collection that this version cannot name. */
  readonly collLabel?: string
  /** What was opened or deleted, the employee, or the kind of a link. */
  readonly docLabel?: string
  readonly count?: number
  /**
   * Mostly free text, but on an 'end' row it may hold a key of END_LABEL instead.
   */
  readonly reason?: string
  readonly endedBy?: string
  /**
   * Missing or empty is told as both.
   */
  readonly fields?: readonly ('nationalId' | 'bankDetails')[]
  readonly member?: SupportMember
  readonly emergency?: boolean
  readonly basis?: SupportBasis
  /** Some of the deleted documents lay in a locked period. */
  readonly overrideLock?: boolean
  readonly lockReason?: string
}

export type SupportSession = { readonly endedBy?: string; readonly basis?: SupportBasis }

type Sessions = ReadonlyMap<string, SupportSession>

/**
 * The key may be undefined so that an optional field can be looked up as it is: it finds nothing,
 * and the caller's fallback applies.
 */
type Labels = ReadonlyMap<string | undefined, string>

export const NO_ACCESS_YET = 'لم يطّلع فريق سابرل على بياناتك قط.'

export const TIMES_NOUNS: NounForms = ['مرة واحدة', 'مرتين', 'مرات', 'مرة']

/**
 * A later entry replaces an earlier one with the same key, so the names written out here win over
 * those of ACTIVITY_KINDS.
 */
export const SUPPORT_COLL_LABEL: Labels = new Map<string, string>([
  ...ACTIVITY_KINDS.map(({ value, label }) => [value, label] as const),
  ['stockMoves', 'حركات المخزون'],
  ['recurring', 'الفواتير الدورية'],
  ['voids', 'الأرقام الملغاة'],
  ['trail', 'سجل النشاط'],
  ['meta', 'الإعدادات'],
  ['counters', 'عدّادات الترقيم'],
  ['documents', 'المرفقات'],
])

export const END_LABEL: Labels = new Map([
  ['expiry', 'انتهى الاطّلاع وحده'],
  ['merchant', 'أنهيتَ الاطّلاع'],
  ['admin', 'أنهاه فريق سابرل'],
  ['adminRevoked', 'أنهاه فريق سابرل'],
])

export const LINK_KIND_LABEL: Labels = new Map([
  ['invoice', 'فاتورة'],
  ['receipt', 'إيصال'],
  ['voucher', 'سند'],
  ['group', 'مجموعة فواتير'],
  ['statement', 'كشف حساب'],
])

const TEAM = 'فريق سابرل'
/**
 * Has no width, and forbids a line break where it stands.
 */
const WORD_JOINER = '\u2060'
const NO_BREAK_SPACE = '\u00A0'

/**
 * Never tells of less than one time: 0.4 rounds to 0 and is raised to 1.
 */
export function timesText(count: number): string {
  return counted(Math.max(1, roundHalfUp(count)), TIMES_NOUNS)
}

export function collLabel(row: Pick<SupportLogRow, 'coll' | 'collLabel'>): string {
  // From the best name to the vaguest: the known label, the row's own word, the raw name, a
  // general phrase. The last step uses `||`, so an empty `coll` gets the phrase too.
  return SUPPORT_COLL_LABEL.get(row.coll) ?? cleanText(row.collLabel) ?? (row.coll || 'بيانات النشاط')
}

/** `text` after its `lead`, or nothing where there is no text. */
function clause(lead: string, text: string | undefined): string {
  // The lead brings its own spaces and punctuation, so it has to vanish with the text or a colon
  // would be left hanging.
  const said = cleanText(text)
  return said ? lead + said : ''
}

function actorOf({ adminName }: SupportLogRow): string {
  const name = cleanText(adminName)
  return name ? `${name} من ${TEAM}` : TEAM
}

function memberOf({ member }: SupportLogRow): string {
  const name = cleanText(member?.name) ?? 'عضو'
  // A member may be known only by his address, which is set apart from the right-to-left sentence
  // around it.
  return name.includes('@') ? isolate(name) : name
}

/**
 * Undefined for a row without a `sid`, for a missing map and for a `sid` that the map does not
 * hold.
 */
const sessionOf = ({ sid }: SupportLogRow, sessions?: Sessions) => (sid ? sessions?.get(sid) : undefined)

/** What stands in the brackets must not be broken over two lines. */
function viewText(row: SupportLogRow): string {
  const sentence = `اطّلع ${actorOf(row)} على ${collLabel(row)}`
  const document = cleanText(row.docLabel)
  // A named document hides the count: 'B-12' with a count of 3 shows only B-12. A line may break
  // after a hyphen, hence the joiner behind each one.
  if (document) return `${sentence} (${isolate(document.replaceAll('-', `-${WORD_JOINER}`))})`
  const { count = 0 } = row
  return count > 0 ? `${sentence} (${timesText(count).replace(' ', NO_BREAK_SPACE)})` : sentence
}

function endText(row: SupportLogRow, sessions?: Sessions): string {
  // In order of precedence. The row speaks before its session: with the reason 'merchant' and a
  // session that ended by 'expiry', the owner reads that he ended it himself.
  const endings = [row.endedBy, cleanText(row.reason), sessionOf(row, sessions)?.endedBy]
  // Takes the first ending that has a label, not the first that is present, so a free-text reason
  // or an unknown word does not hide what the session knows.
  return endings.map((ending) => END_LABEL.get(ending)).find(Boolean) ?? 'انتهى الاطّلاع'
}

function revealedWords({ fields }: SupportLogRow): string {
  const shows = (field: 'nationalId' | 'bankDetails') => !fields?.length || fields.includes(field)
  // The verb agrees with the noun right after it: masculine before the number, feminine before the
  // bank details. The sentences therefore stand whole and are not put together from parts.
  if (!shows('bankDetails')) return 'كُشف الرقم الوطني'
  return shows('nationalId') ? 'كُشف الرقم الوطني وبيانات الحساب المصرفي' : 'كُشفت بيانات الحساب المصرفي'
}

function requestText(row: SupportLogRow): string {
  // A request with a member asks to add him to the team; one without asks to look at the data.
  const wish = row.member ? `إضافة ${memberOf(row)} إلى فريقك${asRole(row.member.role)}` : 'الاطّلاع'
  return `طلب ${TEAM} ${wish}${clause(': ', row.reason)}`
}

function linkText({ docLabel }: SupportLogRow): string {
  const sentence = `ألغى ${TEAM} رابطًا شاركته`
  const kind = cleanText(docLabel)
  // A kind without a label is shown as it was written.
  return kind ? `${sentence} (${LINK_KIND_LABEL.get(kind) ?? isolate(kind)})` : sentence
}

function deleteText(row: SupportLogRow): string {
  // A name wins over a count, and a count of 0 is treated like none, which gives the plain plural.
  const what = cleanText(row.docLabel) ?? (row.count ? counted(row.count, NOUNS.document) : 'مستندات')
  // Opens with its own full stop, because it follows either the reason or the bare sentence.
  const lock = row.overrideLock ? `. بعضها داخل فترة مقفلة${clause(': ', row.lockReason)}` : ''
  return `حذف ${actorOf(row)} ${what} من دفترك بطلبك${clause('. السبب: ', row.reason)}${lock}`
}

/**
 * Keyed by the `event` of the row. A new kind of event needs an entry here, or it is told only in
 * the general words of `logRowText`. `sessions` reaches every entry, but only `endText` uses it.
 */
const SENTENCES = new Map<string, (row: SupportLogRow, sessions?: Sessions) => string>([
  ['view', viewText],
  ['start', ({ reason }) => `بدأ الاطّلاع${clause(': ', reason)}`],
  ['end', endText],
  [
    'reveal',
    (row) =>
      `${revealedWords(row)} للموظف ${cleanText(row.docLabel) ?? 'موظف'}.${clause(' السبب: ', row.reason)}`,
  ],
  ['request', requestText],
  ['approved', () => `وافقتَ على طلب ${TEAM}`],
  ['declined', () => `رفضتَ طلب ${TEAM}`],
  ['expired', () => 'انتهت مهلة طلب الاطّلاع دون رد'],
  ['member.add', (row) => `أضاف ${TEAM} ${memberOf(row)} إلى فريقك${asRole(row.member?.role)}`],
  [
    'member.role',
    (row) => `غيّر ${TEAM} دور ${memberOf(row)}${clause(' إلى ', roleLabelOf(row.member?.role))}`,
  ],
  ['member.remove', (row) => `أزال ${TEAM} ${memberOf(row)} من فريقك${clause('. السبب: ', row.reason)}`],
  ['invite.create', ({ member }) => `أنشأ ${TEAM} رمز دعوة لفريقك${asRole(member?.role)}`],
  ['invite.revoke', () => `ألغى ${TEAM} رمز دعوة لفريقك`],
  ['link.revoke', linkText],
  ['delete', deleteText],
])

export function logRowText(row: SupportLogRow, sessions?: Sessions): string {
  return SENTENCES.get(row.event)?.(row, sessions) ?? `اطّلاع من ${TEAM}`
}

export function isEmergencyRow(row: SupportLogRow, sessions?: Sessions): boolean {
  // One sign is enough: a row whose own basis is 'ticket' still counts if its session's basis is
  // 'emergency'.
  return !!row.emergency || row.basis === 'emergency' || sessionOf(row, sessions)?.basis === 'emergency'
}

/** The latest first. A row whose time cannot be read counts as the oldest. */
export function sortLog<Row extends Pick<SupportLogRow, 'at' | 'lastAt'>>(rows: readonly Row[]): Row[] {
  // Without the `|| 0` an unreadable time would be NaN, and so would each difference with it,
  // leaving the sort no consistent order.
  const timeOf = ({ at, lastAt }: Row) => Date.parse(lastAt || at) || 0
  // Sorts a copy, since `sort` changes its array in place. Rows of equal time keep the order in
  // which they came.
  return [...rows].sort((a, b) => timeOf(b) - timeOf(a))
}
