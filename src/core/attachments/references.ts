/** What ties a document to records of the books, and what follows from it: who sees the document, and how it is found. */
import type { Attachment, RecordRef, RefKind } from '@/core/records/attachment'
import type { RecordId } from '@/core/records/record'
import type { CapabilitySet } from '@/core/team/capabilities'
import { compareText, searchKey } from '@/core/values/arabicText'

export const REF_LABEL: Readonly<Record<RefKind, string>> = {
  invoice: 'فاتورة',
  expense: 'مصروف',
  purchase: 'فاتورة شراء',
  payment: 'دفعة',
  customer: 'زبون',
  supplier: 'مورّد',
  product: 'صنف',
  cheque: 'صك',
  employee: 'موظف',
  ruzmal: 'محادثة رزمال',
  diary: 'يومية موقع',
  pftxn: 'عملية',
}

/** A record carries no more of them. */
export const MOST_REFS = 20

const isRefKind = (kind: string): kind is RefKind => Object.hasOwn(REF_LABEL, kind)

/** Nothing for a text that names no record. The id may hold a colon of its own. */
export function parseRef(ref: string): { readonly kind: RefKind; readonly id: RecordId } | undefined {
  const colon = ref.indexOf(':')
  const kind = ref.slice(0, Math.max(0, colon))
  const id = ref.slice(colon + 1)
  return isRefKind(kind) && id ? { kind, id } : undefined
}

/** Each once, the first ones where they are too many. */
export function cleanRefs(refs: readonly RecordRef[]): readonly RecordRef[] {
  return [...new Set(refs)].slice(0, MOST_REFS)
}

/** Any one of these is enough. A kind that is not named is open to everybody. */
const NEEDED = new Map<RefKind | undefined, readonly (keyof CapabilitySet)[]>([
  ['purchase', ['seeCost']],
  ['product', ['seeCost']],
  ['expense', ['manageExpenses', 'siteWork']],
  ['supplier', ['manageExpenses']],
  ['employee', ['manageExpenses']],
])

/** Whoever may not see one of its records does not see the document either. */
export function canSeeDocument({ refs }: Pick<Attachment, 'refs'>, can: CapabilitySet): boolean {
  return refs.every((ref) => {
    const needed = NEEDED.get(parseRef(ref)?.kind)
    return !needed || needed.some((capability) => can[capability])
  })
}

/** Everybody may take back what he attached himself. */
export function canDeleteDocument(
  { createdBy }: Pick<Attachment, 'createdBy'>,
  can: CapabilitySet,
  uid: string | undefined,
): boolean {
  return can.deleteDocuments || (uid !== undefined && createdBy === uid)
}

export const byNewest = (a: Attachment, b: Attachment) => compareText(b.createdAt, a.createdAt)

export function documentsFor(documents: readonly Attachment[], ref: RecordRef): readonly Attachment[] {
  return documents.filter(({ refs }) => refs.includes(ref)).sort(byNewest)
}

/** `words` are further texts by which it may be found. An empty query finds everything. */
export function matchesDocument(
  { name, note = '' }: Pick<Attachment, 'name' | 'note'>,
  query: string,
  words: readonly string[] = [],
): boolean {
  const key = searchKey(query)
  return key === '' || [name, note, ...words].some((text) => searchKey(text).includes(key))
}
