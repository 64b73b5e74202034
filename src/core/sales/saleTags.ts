/** Sale tags: the business's own coloured labels, which its people put on sales documents and filter by. */
import { addTo, NO_ROWS } from '@/core/records/lists'
import { cleanName, newId, type RecordId } from '@/core/records/record'
import type { SaleTag } from '@/core/settings/areaSettings'
import type { BusinessSettings } from '@/core/settings/settings'
import type { InvoiceRecord } from './invoice'

type TagInks = { readonly bg: string; readonly fg: string }

type TagColor = {
  readonly id: string
  readonly label: string
  readonly light: TagInks
  readonly dark: TagInks
}

export type TagFilter = { readonly tag: RecordId; readonly mode: 'with' | 'without' }

type Tagged = Pick<InvoiceRecord, 'tags'>

type TagSettings = Pick<BusinessSettings, 'saleTags'>

export const TAG_NAME_MAX = 24

const AZURE: TagColor = {
  id: 'azure',
  label: 'أزرق',
  light: { bg: '#e3eafc', fg: '#2b5be0' },
  dark: { bg: 'rgba(90,130,255,0.20)', fg: '#9db8ff' },
}

export const SALE_TAG_COLORS: readonly TagColor[] = [
  {
    id: 'green',
    label: 'أخضر',
    light: { bg: '#dcf2e6', fg: '#12784a' },
    dark: { bg: 'rgba(63,203,135,0.18)', fg: '#5fd99c' },
  },
  AZURE,
  {
    id: 'amber',
    label: 'برتقالي',
    light: { bg: '#fbf0cf', fg: '#9c6c00' },
    dark: { bg: 'rgba(245,190,70,0.18)', fg: '#f6c85a' },
  },
  {
    id: 'violet',
    label: 'بنفسجي',
    light: { bg: '#efe8fc', fg: '#7445d4' },
    dark: { bg: 'rgba(150,110,255,0.20)', fg: '#c0a6ff' },
  },
  {
    id: 'pink',
    label: 'وردي',
    light: { bg: '#fbe6ef', fg: '#c2417a' },
    dark: { bg: 'rgba(255,110,170,0.18)', fg: '#ff98c5' },
  },
  {
    id: 'slate',
    label: 'رمادي',
    light: { bg: '#e8ecf1', fg: '#4c5a6c' },
    dark: { bg: 'rgba(170,185,205,0.16)', fg: '#b9c4d1' },
  },
]

export const SALE_TAG_PRESETS: readonly Omit<SaleTag, 'id'>[] = [
  { name: 'تم الترحيل', color: 'green' },
  { name: 'للمراجعة', color: 'amber' },
  { name: 'مهم', color: 'pink' },
]

/** A colour that this version does not know is drawn in azure. */
export function tagColors(color: string, isDark: boolean): TagInks {
  const { light, dark } = SALE_TAG_COLORS.find(({ id }) => id === color) ?? AZURE
  return isDark ? dark : light
}

export function saleTagsOf({ saleTags }: TagSettings): readonly SaleTag[] {
  return saleTags ?? NO_ROWS
}

/** In the business's order. An id whose tag was deleted stands for nothing. */
export function invoiceTags({ tags }: Tagged, settings: TagSettings): readonly SaleTag[] {
  if (!tags?.length) return NO_ROWS
  const carried = new Set(tags)
  return saleTagsOf(settings).filter(({ id }) => carried.has(id))
}

/** By tag id: how many of these documents carry it. */
export function tagUses(documents: readonly Tagged[]): ReadonlyMap<RecordId, number> {
  const uses = new Map<RecordId, number>()
  for (const { tags } of documents) if (tags) for (const id of new Set(tags)) addTo(uses, id, 1)
  return uses
}

export function cleanTagName(text: string): string {
  return [...cleanName(text).replace(/\s+/g, ' ')].slice(0, TAG_NAME_MAX).join('')
}

/** The suggestions whose names no tag bears yet. */
export function presetsOnOffer(tags: readonly SaleTag[]): Omit<SaleTag, 'id'>[] {
  const taken = new Set(tags.map(({ name }) => name))
  return SALE_TAG_PRESETS.filter(({ name }) => !taken.has(name))
}

/** The tag that follows `tags`. Without a colour of its own it takes the next in turn. */
export function newSaleTag(tags: readonly SaleTag[], name: string, color?: string): SaleTag {
  const inTurn = SALE_TAG_COLORS[tags.length % SALE_TAG_COLORS.length] ?? AZURE
  return { id: newId(), name, color: color ?? inTurn.id }
}

export function matchesTagFilter({ tags }: Tagged, filter: TagFilter | null | undefined): boolean {
  if (!filter) return true
  return Boolean(tags?.includes(filter.tag)) === (filter.mode === 'with')
}
