/** What the sync status says. Pure; times are milliseconds. */
import { counted, NOUNS, type NounForms } from '@/core/values/counted'
import type { ConnectionState, SyncPhase } from './status'

/**
 * Figures that phaseWords turns into text. Each count is read by the phase it belongs to: pending
 * by saving, failed by failed, review by review. The times matter to the stale phase alone.
 */
export type PhaseFigures = {
  readonly pending: number
  readonly failed: number
  readonly review: number
  readonly now: number
  readonly lastSyncAt?: number
  readonly offlineSince?: number
}

export type PhaseWords = { readonly label: string; readonly title: string; readonly body: string }

export type PhaseBrief = { readonly tone: 'ok' | 'wait' | 'busy' | 'bad' | 'none'; readonly word: string }

export const OFFLINE_EXPLAINER: readonly string[] = [
  'يمكنك البيع وتسجيل كل شيء بدون إنترنت. يُحفظ ما تسجّله على هذا الجهاز فورًا.',
  'عند عودة الاتصال تُرسل التغييرات إلى الخادم تلقائيًا، وتصل إلى أجهزتك الأخرى.',
  'إلى أن تُرسل، هي على هذا الجهاز وحده. لا تسجّل الخروج ولا تحذف التطبيق قبل ذلك.',
]

/** For a build without a server, where nothing is ever sent. */
export const ONLY_COPY = {
  body: 'كل ما سجّلته محفوظ على هذا الجهاز وحده.',
  refused: 'لم يستطع هذا الجهاز حفظها. أعد المحاولة إن زال السبب، أو سجّلها من جديد.',
  place: 'هذا الجهاز وحده',
  explainer: [
    'يعمل كل شيء بدون إنترنت، ولا يُرسل شيء إلى خادم ولا إلى جهاز آخر.',
    'إن ضاع الجهاز أو حُذف التطبيق أو مُسحت بياناته، ضاعت الدفاتر معه.',
  ],
} as const

/**
 * The count is the subject of the verb here, so it goes through changesSubject. phaseWords uses
 * changesPhrase, because there the count is an object or follows another noun.
 */
export function notKeptWords(count: number): PhaseWords {
  return {
    label: 'تعذّر الحفظ',
    title: 'تعذّر حفظ بعض التغييرات',
    body: `لم يُحفظ ${changesSubject(count)} في الدفتر. السبب مذكور أدناه.`,
  }
}

/**
 * Keyed by every ConnectionState, so a state added to that union does not compile until it has
 * words here.
 */
const CONNECTION_WORDS: { readonly [State in ConnectionState]: string } = {
  offline: 'لا يوجد اتصال بالإنترنت على هذا الجهاز',
  unreachable: 'لا يصل هذا الجهاز إلى الخادم الآن',
  online: 'متصل بالخادم',
}

const BRIEFS: { readonly [Phase in SyncPhase]: PhaseBrief } = {
  saved: { tone: 'ok', word: 'محدّث' },
  loaded: { tone: 'ok', word: 'محدّث' },
  saving: { tone: 'busy', word: 'جارٍ الحفظ' },
  offline: { tone: 'bad', word: 'غير متصل' },
  failed: { tone: 'bad', word: 'تعذّر الإرسال' },
  stale: { tone: 'wait', word: 'غير محدّث' },
  review: { tone: 'wait', word: 'يحتاج مراجعة' },
  'first-load': { tone: 'busy', word: 'جارٍ التحميل' },
}

export function connectionWords(connection: ConnectionState): string {
  return CONNECTION_WORDS[connection]
}

export function phaseBrief(phase: SyncPhase | undefined, pending: number): PhaseBrief {
  if (!phase) return { tone: 'none', word: 'المزامنة' }
  // With pending 3, the saving phase takes the waiting tone and shows the 3; with pending 0 it
  // falls back to the busy entry in BRIEFS. Other phases ignore pending.
  return phase === 'saving' && pending > 0
    ? { tone: 'wait', word: `بانتظار الرفع ${pending}` }
    : BRIEFS[phase]
}

export function phaseWords(phase: SyncPhase | undefined, figures: PhaseFigures): PhaseWords {
  // The default applies only when offlineSince is undefined: the last sync then stands for the
  // start of the gap. If both are absent, the stale case names no span.
  const { pending, failed, review, now, lastSyncAt, offlineSince = lastSyncAt } = figures
  switch (phase) {
    case 'first-load':
      return {
        label: 'جارٍ التحميل',
        title: 'جارٍ تحميل بياناتك',
        body: 'يُنزَّل دفترك إلى هذا الجهاز مرة واحدة، ثم يعمل دون إنترنت.',
      }
    case 'loaded':
      return {
        label: 'اكتمل التحميل',
        title: 'اكتمل التحميل',
        body: 'دفترك كله على هذا الجهاز الآن، ويعمل دون إنترنت.',
      }
    // The verb has to agree with the count too: exactly 1 takes the masculine form, other counts
    // the feminine.
    case 'failed':
      return {
        label: 'تعذّر الإرسال',
        title: 'تعذّر إرسال بعض التغييرات',
        body: `رفض الخادم ${changesPhrase(failed)}، فلم ${failed === 1 ? 'يُحفظ' : 'تُحفظ'} في الدفتر. السبب مذكور أدناه.`,
      }
    case 'stale': {
      const since = offlineSince === undefined ? 'منذ مدة' : ago(offlineSince, now)
      return {
        label: 'غير محدّث',
        title: 'قد لا تكون بيانات هذا الجهاز محدّثة',
        body: `لم يتصل هذا الجهاز بالخادم ${since}. ما سُجّل من أجهزة أخرى خلال هذه المدة لا يظهر هنا حتى يعود الاتصال.`,
      }
    }
    case 'offline':
      return {
        label: 'غير متصل',
        title: 'غير متصل',
        body: 'التغييرات محفوظة على هذا الجهاز وستُرسل عند عودة الاتصال.',
      }
    case 'saving':
      return {
        label: 'جارٍ الحفظ…',
        title: `جارٍ حفظ ${changesPhrase(pending)}…`,
        body: 'تُرسل التغييرات إلى الخادم الآن، ويمكنك متابعة العمل.',
      }
    case 'review':
      return {
        label: 'يحتاج مراجعة',
        title: review === 1 ? 'تغيير يحتاج مراجعة' : 'تغييرات تحتاج مراجعة',
        body: 'سُجّلت تغييرات على هذا الجهاز دون اتصال، ثم أُقفلت الفترة التي تقع فيها من جهاز آخر قبل أن تصل.',
      }
    case 'saved':
      return {
        label: 'محفوظ',
        title: 'كل التغييرات محفوظة',
        body: 'كل ما سجّلته على هذا الجهاز وصل إلى الخادم.',
      }
    // The phase is not known yet. There is no default branch, so under strict null checks a
    // SyncPhase missing from this switch is a compile error.
    case undefined:
      return { label: 'المزامنة', title: 'المزامنة', body: 'جارٍ التحقق من الاتصال بالخادم.' }
  }
}

export function changesPhrase(count: number): string {
  return counted(count, NOUNS.change)
}

/** The same as the subject of a sentence, where two take another ending. */
export function changesSubject(count: number): string {
  return count === 2 ? 'تغييران' : changesPhrase(count)
}

/**
 * Rounds down and uses the largest unit that fits: 125 minutes gives 2 hours, 47 hours gives 1
 * day. Nothing is larger than a day, so 400 days stay 400 days. A time later than now gives
 * negative minutes and reads like anything under a minute, as "now".
 */
export function ago(time: number, now: number): string {
  const minutes = Math.floor((now - time) / 60_000)
  const hours = Math.floor(minutes / 60)
  if (minutes < 1) return 'الآن'
  if (hours < 1) return elapsed(minutes, ['دقيقة', 'دقيقتين', 'دقائق', 'دقيقة'])
  if (hours < 24) return elapsed(hours, ['ساعة', 'ساعتين', 'ساعات', 'ساعة'])
  return elapsed(Math.floor(hours / 24), ['يوم', 'يومين', 'أيام', 'يومًا'])
}

/**
 * Needs a count of at least 1, which the checks in ago ensure; 0 would take the form for two. One
 * and two are said by the noun alone, without a digit. 3 to 10 take the third form and 11 upward
 * the last.
 */
function elapsed(count: number, [one, two, threeToTen, otherwise]: NounForms): string {
  if (count <= 2) return `منذ ${count === 1 ? one : two}`
  return `منذ ${count} ${count <= 10 ? threeToTen : otherwise}`
}
