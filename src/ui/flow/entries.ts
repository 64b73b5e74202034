/** Who takes part in the walk of the "next" key: the fields and stops of the whole app, each in its scope. */
import type { FormScrollController } from '@/ui/keyboard/ScrollContext'
import type { Measurable } from './measure'

/** A page or a sheet. The walk never leaves the scope in which it began. */
export type FlowScopeRecord = {
  /** Its page is not the one in front. */
  away: boolean
  readonly parent: FlowScopeRecord | undefined
}

export type FlowEntry = {
  /** A picker's trigger, or a folded group: it opens where a text field takes the focus. */
  readonly stop: boolean
  readonly scope: FlowScopeRecord | undefined
  readonly scroll: FormScrollController | undefined
  readonly node: () => Measurable | null
  readonly enabled: () => boolean
  readonly empty: () => boolean
  readonly focused: () => boolean
  readonly take: () => void
  readonly release: () => void
  readonly isLast: () => boolean
  readonly setLast: (isLast: boolean) => void
  /** True when the field has answered its "next" key by itself. */
  readonly onNext: () => boolean
}

const entries = new Set<FlowEntry>()

/** Returns the function that takes the entry out again. */
export function registerEntry(entry: FlowEntry): () => void {
  entries.add(entry)
  return () => {
    entries.delete(entry)
  }
}

export function focusedEntries(): FlowEntry[] {
  return [...entries].filter((entry) => entry.focused())
}

/** The enabled entries of exactly this scope, without those of the scopes inside it. */
export function entriesOf(scope: FlowScopeRecord | undefined): FlowEntry[] {
  return [...entries].filter((entry) => entry.scope === scope && entry.enabled())
}

export function isAway(scope: FlowScopeRecord | undefined): boolean {
  return scope !== undefined && (scope.away || isAway(scope.parent))
}

export function leaveScope(scope: FlowScopeRecord): void {
  scope.away = true
  for (const entry of focusedEntries()) {
    if (liesIn(entry.scope, scope)) entry.release()
  }
}

export function returnToScope(scope: FlowScopeRecord): void {
  scope.away = false
}

function liesIn(inner: FlowScopeRecord | undefined, outer: FlowScopeRecord): boolean {
  return inner !== undefined && (inner === outer || liesIn(inner.parent, outer))
}
