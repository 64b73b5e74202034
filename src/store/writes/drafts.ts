/**
 * What was typed and not saved, kept on the device so that it outlives a reload and a killed app. It belongs to the
 * user who typed it, in the business in which he did. None of it is in the books before he saves it.
 */
import type { RecordId } from '@/core/records/record'
import { DAY_MS } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { watchForeground } from '@/platform/device/foreground'
import { lostTextsBack } from '@/platform/device/latestTexts'
import { claim, claimedElsewhere } from '@/platform/device/tabs'
import type { Source } from '@/store/base/cell'
import { keysUnder, readMapKey, writeLastingKey } from '@/store/base/deviceKeys'
import { isDemo } from '@/store/demo/demoMode'
import { currentUid, shopUid } from './paths'
import { viewingAs } from './viewAs'

/** One form of the app. `shape` is raised when what its form holds changes, and older drafts are then left out. */
export type DraftKind = { readonly name: string; readonly shape: number }

export type Draft<Form> = { readonly id: RecordId; readonly at: number; readonly form: Form }

export type DraftKeeping = {
  /** Keeps what was typed last, and follows the form no longer. */
  readonly stop: () => void
  /** It was saved or thrown away. */
  readonly drop: () => void
  /** The form has gone from the screen: given up, unless its user, its business or the app went away under it. */
  readonly close: () => void
}

/** No keystroke waits for the device. */
const WRITTEN_AFTER_MS = 800

/** Whoever has not come back for it by then never will. */
const KEPT_DAYS = 30

let hasCrashed = false

/** From now on no form that goes from the screen was given up. Gives the function that ends it. */
export function keepThroughCrash(): () => void {
  hasCrashed = true
  return () => {
    hasCrashed = false
  }
}

/** Nowhere in a demo, nor while the owner looks at the app as one of his members sees it. */
function placeOf({ name }: DraftKind): string | undefined {
  const uid = currentUid()
  return uid && !isDemo() && !viewingAs() ? `sabrel.draft.${uid}.${shopUid()}.${name}.` : undefined
}

/** Follows a form while it is open. It holds nothing while nothing is worth keeping. */
export function keepDraft(kind: DraftKind, id: RecordId, form: Source<unknown>): DraftKeeping {
  const place = placeOf(kind)
  if (!place) return { stop: () => {}, drop: () => {}, close: () => {} }

  const key = place + id
  let timer: ReturnType<typeof setTimeout> | undefined
  const write = () => {
    if (timer === undefined) return
    clearTimeout(timer)
    timer = undefined
    const typed = form.get()
    writeLastingKey(
      key,
      typed === undefined ? undefined : JSON.stringify({ at: now(), shape: kind.shape, form: typed }),
    )
  }

  const ends = [
    form.subscribe(() => {
      timer ??= setTimeout(write, WRITTEN_AFTER_MS)
    }),
    watchForeground((isInFront) => !isInFront && write()),
    claim(key),
  ]
  const stop = () => {
    write()
    for (const end of ends.splice(0)) end()
  }
  const drop = () => {
    stop()
    writeLastingKey(key, undefined)
  }
  return { stop, drop, close: () => (placeOf(kind) === place && !hasCrashed ? drop() : stop()) }
}

/** The latest first. What another tab is still writing is not among them. */
export async function findDrafts<Form>(kind: DraftKind): Promise<Draft<Form>[]> {
  await lostTextsBack
  const place = placeOf(kind)
  const keys = place ? keysUnder(place) : []
  if (!place || keys.length === 0) return []

  const open = await claimedElsewhere()
  const drafts = keys
    .filter((key) => !open.has(key))
    .flatMap((key) => readDraft<Form>(key, key.slice(place.length), kind.shape) ?? [])
  return drafts.sort((a, b) => b.at - a.at)
}

function readDraft<Form>(key: string, id: RecordId, shape: number): Draft<Form> | undefined {
  const stored = readMapKey(key)
  const at = Number(stored?.at)
  const isCurrent = at > now() - KEPT_DAYS * DAY_MS
  if (isCurrent && stored?.shape === shape) return { id, at, form: stored.form as Form }
  // One from a tab with newer code is there again once this one has been loaded anew.
  if (!isCurrent || Number(stored?.shape) < shape) writeLastingKey(key, undefined)
  return undefined
}

export function dropDraft(kind: DraftKind, id: RecordId): void {
  const place = placeOf(kind)
  if (place) writeLastingKey(place + id, undefined)
}
