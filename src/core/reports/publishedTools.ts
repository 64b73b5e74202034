/** The ready-made views that are published for every business, read from a document that nobody checked. */
import { isPlainMap, type PlainMap } from '@/core/values/plainMap'
import { VIEW_LIMITS } from './viewSpec'

/** A person's own saved views have ids that begin with "v", so the two never meet. */
export const SHARED_VIEW_ID = /^p[a-z0-9]{5,15}$/

const TRADE = /^[a-z]{2,24}$/

export type PublishedTool = {
  readonly id: string
  readonly title: string
  readonly description: string
  /** As published. It is checked against a member's rights when it is offered to him. */
  readonly spec: PlainMap
  /** The business types it is meant for; absent when it is for all. */
  readonly trades?: readonly string[]
  readonly publishedAt: string
}

/** The usable entries in their order. A bad one is dropped alone, and reserves neither a place nor its id. */
export function publishedToolsOf(published: unknown): PublishedTool[] {
  const entries = isPlainMap(published) ? published.tools : published
  if (!Array.isArray(entries)) return []

  const tools = new Map<string, PublishedTool>()
  for (const entry of entries) {
    const tool = toolOf(entry)
    if (tool && !tools.has(tool.id)) tools.set(tool.id, tool)
    if (tools.size === VIEW_LIMITS.published) break
  }
  return [...tools.values()]
}

function toolOf(entry: unknown): PublishedTool | undefined {
  if (!isPlainMap(entry)) return undefined
  const id = textOf(entry.id)
  const title = oneLine(entry.title, VIEW_LIMITS.title)
  if (!SHARED_VIEW_ID.test(id) || !title || !isPlainMap(entry.spec)) return undefined

  const trades = Array.isArray(entry.trades) ? entry.trades.filter((trade) => TRADE.test(textOf(trade))) : []
  return {
    id,
    title,
    description: oneLine(entry.description, VIEW_LIMITS.description),
    spec: entry.spec,
    ...(trades.length > 0 && { trades }),
    publishedAt: textOf(entry.publishedAt),
  }
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : ''
}

/** Cut by characters, so that no emoji is split in two. */
function oneLine(value: unknown, length: number): string {
  return [...textOf(value).replace(/\s+/g, ' ').trim()].slice(0, length).join('')
}
