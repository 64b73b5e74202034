/**
 * The walk of the "next" key. Its order is measured at the moment of the key press, so fields that appear,
 * vanish or move are walked as they stand. Every step waits for something, and the user may act meanwhile:
 * what matters is checked again after the wait.
 */
import { Keyboard } from 'react-native'

import { isTyping, kb } from '@/ui/keyboard/keyboard'
import type { FormScrollController } from '@/ui/keyboard/ScrollContext'
import { entriesOf, type FlowEntry, type FlowScopeRecord, focusedEntries, isAway } from './entries'
import { noteTouch } from './lastTouch'
import { boxOf, type Measurable } from './measure'
import { afterChoice, type Box, type ChoiceEnd, readingOrder, revealShift } from './readingOrder'

type Placed = { readonly entry: FlowEntry; readonly box: Box }

const WALK_IN_MS = 60
const FOCUS_RETRY_MS = 250

/** Moves from the focused field by `step` places. Past the last one the keyboard closes. */
export async function moveFocus(step = 1): Promise<void> {
  const [current] = focusedEntries()
  const walk = current ? await walkOf(current.scope) : []
  if (!current || !walk.includes(current)) return Keyboard.dismiss()
  if (step === 1 && current.onNext()) return

  const place = walk.indexOf(current) + step
  if (place < 0) return
  const next = walk[place]
  if (!next) return Keyboard.dismiss()
  if (next.stop) return reach(next)

  await arrive(next, next === walk.at(-1))
  if (kb.visible) await reveal(next)
}

/** Tells a field that has just taken the focus whether anything follows it. */
export async function markIfLast(field: FlowEntry): Promise<void> {
  // A field that is focused as it appears does so before its neighbours have joined.
  await nextFrame()
  const walk = await walkOf(field.scope)
  field.setLast(!walk.includes(field) || field === walk.at(-1))
}

/** Scrolls the focused field of this form into view. */
export async function revealFocused(controller: FormScrollController): Promise<void> {
  const field = focusedEntries().find(({ scroll }) => scroll === controller)
  if (field) await reveal(field)
}

/** Goes on to whatever follows `anchor`: for a folded group that has just opened. */
export function walkInto(scope: FlowScopeRecord | undefined, anchor: Measurable | null | undefined): void {
  continueAfter({ scope, anchor, reason: 'skipped', delay: WALK_IN_MS, force: true })
}

type Continuation = {
  readonly scope: FlowScopeRecord | undefined
  readonly anchor: Measurable | null | undefined
  readonly reason: ChoiceEnd
  readonly delay: number
  /** Takes the focus even from a field that holds it. */
  readonly force?: boolean
}

/** Takes the walk up again behind `anchor`, unless the user has moved on by hand. */
export async function continueAfter({ scope, anchor, reason, delay, force }: Continuation): Promise<void> {
  if (!scope || !anchor) return
  const mayGoOn = () => !isAway(scope) && (force || !isTyping())

  await pause(delay)
  await nextFrame()
  const others = entriesOf(scope).filter((entry) => entry.node() !== anchor)
  const [anchorBox, placed] = await Promise.all([boxOf(anchor), place(others)])
  if (!anchorBox || !mayGoOn()) return

  const candidates = placed.map(({ entry, box }) => ({ box, empty: entry.empty() }))
  const next = placed[afterChoice(anchorBox, candidates, reason)]?.entry
  if (!next) return
  if (next.stop) return reach(next)
  await arrive(next, next === inReadingOrder(placed).at(-1), mayGoOn)

  // A sheet that was still leaving may have taken the focus with it.
  await pause(FOCUS_RETRY_MS)
  if (!next.focused() && mayGoOn()) next.take()
}

async function walkOf(scope: FlowScopeRecord | undefined): Promise<FlowEntry[]> {
  return inReadingOrder(await place(entriesOf(scope)))
}

/** Measures the entries in one batch, and leaves out those that are not on screen. */
async function place(entries: readonly FlowEntry[]): Promise<Placed[]> {
  const measured = await Promise.all(
    entries.map(async (entry) => ({ entry, box: await boxOf(entry.node()) })),
  )
  return measured.flatMap(({ entry, box }) => (box ? [{ entry, box }] : []))
}

function inReadingOrder(placed: readonly Placed[]): FlowEntry[] {
  return readingOrder(placed.map(({ box }) => box)).flatMap((index) => placed[index]?.entry ?? [])
}

async function arrive(field: FlowEntry, isLast: boolean, mayTake = () => true): Promise<void> {
  if (field.isLast() !== isLast) {
    field.setLast(isLast)
    // The keyboard reads its return key once, when the field takes the focus.
    await nextFrame()
  }
  if (mayTake()) field.take()
}

function reach(stop: FlowEntry): void {
  const node = stop.node()
  if (node) noteTouch(node, true)
  stop.take()
}

/** No field in which he is typing leaves the view for what appears elsewhere. */
export async function reveal({ scroll, node }: Pick<FlowEntry, 'scroll' | 'node'>): Promise<void> {
  if (!scroll) return
  const other = focusedEntries().find((entry) => entry.scroll === scroll && entry.node() !== node())
  const [box, typedIn, viewport] = await Promise.all([boxOf(node()), boxOf(other?.node()), scroll.viewport()])
  if (!box) return
  const bottom = Math.min(viewport.y + viewport.h, kb.top, scroll.footerTop() ?? Number.POSITIVE_INFINITY)
  const shift = revealShift(box, viewport.y, bottom)
  const isInView = !typedIn || (typedIn.y - shift >= viewport.y && typedIn.y + typedIn.h - shift <= bottom)
  if (shift !== 0 && isInView) scroll.scrollTo(scroll.offset() + shift)
}

function pause(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms))
}

function nextFrame(): Promise<void> {
  return new Promise((resolve) => requestAnimationFrame(() => resolve()))
}
