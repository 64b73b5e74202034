/** One message that the web service has sent to a customer, or has not, as its log tells it; and the words for it. */
import type { RecordId } from '@/core/records/record'
import type { IsoTime } from '@/core/values/days'
import { WA_SCENARIOS } from './scenarios'
import { type WaSendKind, waSkipReason } from './sending'

export type WaMessage = {
  readonly id: string
  readonly at: IsoTime
  /** "sent", "queued" or "failed"; anything else was not sent, for the reason in `error`. */
  readonly status: string
  readonly error?: string
  /** It waits for the business's own number. */
  readonly held?: boolean
  /** "paused": until sending from that number goes on. Otherwise until it is linked again. */
  readonly heldReason?: string
  /** That of its scenario, where the service sent it by itself. */
  readonly template?: string
  /** Somebody pressed the button. */
  readonly manual?: boolean
  /** What it is about. A later version of the service may know more kinds. */
  readonly docKind?: WaSendKind | (string & {})
  /** Of a statement it is the customer's. */
  readonly docId?: RecordId
  readonly customerId?: RecordId
}

const DOCUMENT_LABELS = new Map<string, string>([
  ['invoice', 'فاتورة بيع'],
  ['receipt', 'إيصال دفعة'],
  ['statement', 'كشف حساب'],
  ['quote', 'عرض سعر'],
  ['return', 'راجع'],
  ['fund', 'كشف العهدة'],
  ['membership', 'تذكير بتجديد الاشتراك'],
  ['workorder', 'تذكرة صيانة'],
] satisfies [WaSendKind, string][])

export type WaStatus = { readonly text: string; readonly tone: 'paid' | 'neutral' | 'debt' | 'muted' }

export function waStatus({ held, heldReason, status, error }: WaMessage): WaStatus {
  if (held) {
    const text = heldReason === 'paused' ? 'بانتظار استئناف رقمك' : 'بانتظار إعادة الربط'
    return { text, tone: 'neutral' }
  }
  switch (status) {
    case 'sent':
      return { text: 'أُرسلت', tone: 'paid' }
    case 'queued':
      return { text: 'قيد الإرسال', tone: 'neutral' }
    case 'failed':
      return { text: 'تعذّر الإرسال', tone: 'debt' }
    default: {
      const reason = waSkipReason(error)
      return { text: reason ? `لم تُرسل: ${reason}` : 'لم تُرسل', tone: 'muted' }
    }
  }
}

/** One sent by hand is named by its document, one that the service sent by its occasion. */
export function waMessageLabel({ manual, docKind = '', template }: WaMessage): string {
  const document = DOCUMENT_LABELS.get(docKind)
  const scenario = WA_SCENARIOS.find((each) => each.template === template)?.label
  return (manual ? (document ?? scenario) : (scenario ?? document)) ?? 'رسالة'
}

export type WaTarget = { readonly kind: 'invoice' | 'receipt' | 'statement'; readonly id: RecordId }

/** The page that a tap on it opens; none for a kind that has no page here. */
export function waMessageTarget({ docKind, docId, customerId }: WaMessage): WaTarget | undefined {
  switch (docKind) {
    case 'invoice':
    case 'quote':
    case 'return':
      return docId ? { kind: 'invoice', id: docId } : undefined
    case 'receipt':
      return docId ? { kind: 'receipt', id: docId } : undefined
    case 'statement': {
      const id = docId || customerId
      return id ? { kind: 'statement', id } : undefined
    }
    default:
      return undefined
  }
}
