/** How the feed and the audit log name who did something, to what, and when. */
import { ACTION_LABEL, type ActivityAction } from '@/core/activity/feed'
import { ACTIVITY_KINDS } from '@/core/activity/kinds'
import { cleanText } from '@/core/records/record'

/** An empty text lets everything through. */
export type FeedFilter = { readonly action: ActivityAction | ''; readonly by: string; readonly coll: string }

export type Person = { readonly uid: string; readonly name: string }

export const NO_FILTER: FeedFilter = { action: '', by: '', coll: '' }

export const ANY = { action: 'كل الحركات', by: 'الجميع', coll: 'كل الأنواع' } as const

const KIND_LABELS = new Map<string, string>(ACTIVITY_KINDS.map(({ value, label }) => [value, label]))

export function kindLabel(coll: string): string {
  return KIND_LABELS.get(coll) ?? coll
}

export function actorName({ by, byName }: { readonly by?: string; readonly byName?: string }): string {
  return cleanText(byName) ?? (by ? 'عضو' : 'غير معروف')
}

/** A document's label ends in its number, which is written in figures from the "#" on. */
export function splitLabel(label: string): { words: string; number: string } {
  const mark = label.indexOf('#')
  return mark < 0 ? { words: label, number: '' } : { words: label.slice(0, mark), number: label.slice(mark) }
}

export function isFeedFiltered({ action, by, coll }: FeedFilter): boolean {
  return Boolean(action || by || coll)
}

export function filterSummary({ action, by, coll }: FeedFilter, people: readonly Person[]): string {
  return [
    action ? ACTION_LABEL[action] : ANY.action,
    by ? (people.find(({ uid }) => uid === by)?.name ?? 'شخص') : ANY.by,
    coll ? (KIND_LABELS.get(coll) ?? 'نوع') : ANY.coll,
  ].join(' · ')
}
