/** Tags on personal records. Spellings with one matching key are one tag. */
import { groupBy, type Rows } from '@/core/records/lists'
import { compareText, normalizeArabic } from '@/core/values/arabicText'
import { type PersonalTxn, txnsWhere } from './transactions'

export type TagCount = { readonly tag: string; readonly count: number }

const MOST_TAGS = 8
const LONGEST_TAG = 30

/** Cut by whole characters: half an emoji is no text that can be stored. */
const cleanTag = (typed: string) => [...typed.trim().replace(/^#+/, '').trim()].slice(0, LONGEST_TAG).join('')

/** The tags to store; nothing when none is left, so that the field stays out. */
export function cleanTags(tags?: readonly string[]): string[] | undefined {
  const spellings = groupBy(tags?.map(cleanTag).filter(Boolean), normalizeArabic)
  const kept = [...spellings.values()].flatMap((same) => same.slice(0, 1)).slice(0, MOST_TAGS)
  return kept.length > 0 ? kept : undefined
}

const tagged = txnsWhere(({ tags }) => tags !== undefined)

/** Every tag in its first spelling, the most used first. */
export function allTags(txns: Rows<PersonalTxn>): TagCount[] {
  const uses = tagged(txns).flatMap(({ tags }) => tags ?? [])
  return [...groupBy(uses, normalizeArabic).values()]
    .map((same) => ({ tag: same[0] ?? '', count: same.length }))
    .sort((a, b) => b.count - a.count || compareText(a.tag, b.tag))
}
