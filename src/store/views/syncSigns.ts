/** What the pill, the card and the sheet of the sync status show and say. Pure: the components only draw it. */

import { NO_ROWS } from '@/core/records/lists'
import { leftToRight } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { roundHalfUp } from '@/core/values/numbers'
import { HAS_SERVER } from '@/platform/settings'
import type { SyncPhase } from '@/store/sync/status'
import {
  ago,
  changesPhrase,
  changesSubject,
  notKeptWords,
  ONLY_COPY,
  type PhaseBrief,
  type PhaseWords,
  phaseBrief,
  phaseWords,
} from '@/store/sync/words'
import type { WriteNote } from '@/store/writes/notes'
import { isOfDevice } from '@/store/writes/refusalCode'
import type { PendingWrite } from '@/store/writes/storedJournal'
import type { FirstLoadView, SyncView } from './syncView'

export type SyncTone = 'paid' | 'accent' | 'warn' | 'debt'

/** Without a phase, the tone is muted. */
export const PHASE_TONE: Readonly<Record<SyncPhase, SyncTone>> = {
  saved: 'paid',
  loaded: 'paid',
  saving: 'accent',
  'first-load': 'accent',
  offline: 'warn',
  stale: 'warn',
  review: 'warn',
  failed: 'debt',
}

const LARGEST_BADGE = 99

const WAITING_ROWS = 30

/** The mark on the cloud. */
export function phaseMark(phase: SyncPhase | undefined): 'check' | 'cross' | 'alert' | 'upload' {
  if (phase === 'saved' || phase === 'loaded') return 'check'
  if (phase === 'offline' || phase === 'stale') return 'cross'
  return phase === 'failed' || phase === 'review' ? 'alert' : 'upload'
}

function badgeCount({ phase, pending, refused }: SyncView): number {
  if (phase === 'failed') return refused.length
  return phase === 'saving' || phase === 'offline' || phase === 'stale' ? pending : 0
}

/** Nothing where the pill carries no badge. */
export function syncBadge(view: SyncView): string | undefined {
  const count = badgeCount(view)
  if (count <= 0) return undefined
  return count > LARGEST_BADGE ? `${LARGEST_BADGE}+` : String(count)
}

export function loadPercent({ done, total }: FirstLoadView): number {
  return total > 0 ? roundHalfUp((done / total) * 100) : 0
}

/** A failure whose entry was not kept still counts as one. */
function failedCount({ phase, refused }: SyncView): number {
  return refused.length || (phase === 'failed' ? 1 : 0)
}

/** The built-in backend can play a server that is out of reach or refuses, and is then spoken of as one. */
export function isOnlyCopy(view: SyncView): boolean {
  return !HAS_SERVER && (view.phase === 'saved' || view.phase === 'loaded' || isRefusedByDevice(view))
}

function isRefusedByDevice({ phase, refused }: SyncView): boolean {
  return phase === 'failed' && refused.length > 0 && refused.every(({ code }) => isOfDevice(code))
}

export function syncWords(view: SyncView): PhaseWords {
  const { phase, pending, review, now, lastSyncAt, offlineSince } = view
  const words = phaseWords(phase, {
    pending,
    failed: failedCount(view),
    review: review.length,
    now,
    lastSyncAt,
    offlineSince,
  })
  if (isRefusedByDevice(view)) return notKeptWords(failedCount(view))
  return isOnlyCopy(view) ? { ...words, body: ONLY_COPY.body } : words
}

export const syncBrief = (view: SyncView): PhaseBrief =>
  isRefusedByDevice(view)
    ? { tone: 'bad', word: syncWords(view).label }
    : phaseBrief(view.phase, view.pending)

function pillLine(view: SyncView): string {
  const { phase, pending, lastSyncAt, now, firstLoad } = view
  if (isOnlyCopy(view) && phase !== 'failed') return ONLY_COPY.place
  const lastSync = lastSyncAt === undefined ? 'لم تتم مزامنة بعد' : `آخر مزامنة: ${ago(lastSyncAt, now)}`
  switch (phase) {
    case 'saved':
    case 'stale':
      return lastSync
    case 'loaded':
      return 'دفترك على هذا الجهاز'
    case 'saving':
      return `${changesSubject(pending)} قيد الإرسال`
    case 'offline':
      return pending > 0 ? `${changesSubject(pending)} بانتظار الإرسال` : lastSync
    case 'failed':
      return `${isRefusedByDevice(view) ? 'لم يُحفظ' : 'رُفض'} ${changesSubject(failedCount(view))}`
    case 'review':
      return 'اضغط للتفاصيل'
    case 'first-load':
      return firstLoad.total > 0 ? `اكتمل ${leftToRight(`${loadPercent(firstLoad)}%`)}` : 'لحظات'
    default:
      return 'جارٍ التحقق من الاتصال'
  }
}

/** What a screen reader says of the pill. */
export function syncPillLabel(view: SyncView): string {
  return `المزامنة: ${syncWords(view).label}. ${pillLine(view)}. عرض التفاصيل`
}

export function lastSyncFact({ lastSyncAt, now }: SyncView): string {
  return lastSyncAt === undefined ? 'لم تتم بعد على هذا الجهاز' : ago(lastSyncAt, now)
}

export function pendingFact({ pending, waiting, now }: SyncView): string {
  if (pending === 0) return 'لا شيء بانتظار الإرسال'
  const oldest = waiting.at(-1)
  const words = `${changesSubject(pending)} بانتظار الإرسال`
  return oldest ? `${words} ${ago(oldest.at, now)}` : words
}

/** The writes that the sheet lists as waiting, and the line that stands for the others. */
export function waitingRows({ pending, waiting }: SyncView): {
  rows: readonly PendingWrite[]
  rest?: string
} {
  const rows = pending > 0 ? waiting.slice(0, WAITING_ROWS) : NO_ROWS
  if (pending <= rows.length) return { rows }
  const others = changesPhrase(pending - rows.length)
  return { rows, rest: rows.length > 0 ? `وغيرها: ${others}` : others }
}

/** The second line of a change's row; empty where it has none. */
export function changeDetail({ detail, docs }: WriteNote): string {
  return [detail, docs && counted(docs, NOUNS.document)].filter(Boolean).join('، ')
}

/** Of what an earlier run left unfinished, there may be nothing to be sent. */
const holdsRefused = ({ refused }: SyncView) =>
  refused.some(({ code, steps }) => code !== 'unfinished' || steps !== undefined)

export function offersSyncNow(view: SyncView): boolean {
  return view.pending > 0 || holdsRefused(view) || view.connection !== 'online'
}

/** What the sheet says once `syncNow` has ended without a problem. */
export function syncAskedWords({ connection }: SyncView): string {
  return connection === 'online' ? 'طُلب الإرسال الآن.' : 'ستُعاد المحاولة فور عودة الاتصال.'
}
