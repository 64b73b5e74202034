/** Where the cards of the kitchen's screen stand. */
import { type KitchenCard, UNDO_MS } from '@/core/food/kitchenCards'
import { compareText } from '@/core/values/arabicText'

/** From these widths on there are two columns, and three. */
const TWO_COLUMNS = 640
const THREE_COLUMNS = 1000

export function columnCount(width: number): number {
  if (width >= THREE_COLUMNS) return 3
  return width >= TWO_COLUMNS ? 2 : 1
}

/** The oldest cards fill the first line. */
export function inColumns<Card>(cards: readonly Card[], count: number): Card[][] {
  return Array.from({ length: count }, (_, column) => cards.filter((_card, at) => at % count === column))
}

/**
 * A card that has just become ready stays under the thumb that marked it for as long as it can be taken back, and then
 * joins the ready ones at the end: behind forty others nobody would find it in time.
 */
export function inTheirPlaces(cards: readonly KitchenCard[], now: number): KitchenCard[] {
  const isSettled = ({ ready, lines }: KitchenCard) =>
    ready && !lines.some(({ line }) => isFresh(line.readyAt, now))
  return cards
    .map((card) => ({ card, settled: Number(isSettled(card)) }))
    .sort((a, b) => a.settled - b.settled || compareText(a.card.since, b.card.since))
    .map(({ card }) => card)
}

/** The time may be that of another device, whose clock is ahead. */
function isFresh(readyAt: string | undefined, now: number): boolean {
  const passed = now - Date.parse(readyAt ?? '')
  return passed >= -UNDO_MS && passed < UNDO_MS
}
