/** The geometry of the walk from field to field: what comes next on the screen, and what must scroll into view. */

/** In window coordinates. */
export type Box = { readonly x: number; readonly y: number; readonly w: number; readonly h: number }

type Row = { readonly top: number; bottom: number; readonly members: { index: number; end: number }[] }

/** Two boxes stand in one row when they overlap by this share of the smaller height. */
const ROW_OVERLAP = 0.5

/** The indices of the boxes as an Arabic reader meets them: rows downwards, each from the right. */
export function readingOrder(boxes: readonly Box[]): number[] {
  const rows: Row[] = []
  const fromTheTop = boxes.map((box, index) => ({ box, index })).sort((a, b) => a.box.y - b.box.y)

  for (const { box, index } of fromTheTop) {
    const member = { index, end: box.x + box.w }
    const row = rows.at(-1)
    if (row && joins(box, row)) {
      row.bottom = Math.max(row.bottom, box.y + box.h)
      row.members.push(member)
    } else {
      rows.push({ top: box.y, bottom: box.y + box.h, members: [member] })
    }
  }

  return rows.flatMap(({ members }) =>
    members.sort((a, b) => b.end - a.end || a.index - b.index).map(({ index }) => index),
  )
}

function joins(box: Box, row: Row): boolean {
  const overlap = Math.min(row.bottom, box.y + box.h) - Math.max(row.top, box.y)
  return overlap >= ROW_OVERLAP * Math.min(row.bottom - row.top, box.h)
}

export type ChoiceEnd = 'picked' | 'skipped'

type Candidate = { readonly box: Box; readonly empty: boolean }

/** Where the walk goes once a picker has closed: the next empty candidate, or after a skip the very next. −1 for none. */
export function afterChoice(anchorBox: Box, candidates: readonly Candidate[], reason: ChoiceEnd): number {
  const ANCHOR = -1
  const order = readingOrder([anchorBox, ...candidates.map(({ box }) => box)]).map((index) => index - 1)
  const following = order.slice(order.indexOf(ANCHOR) + 1)
  return following.find((index) => reason === 'skipped' || candidates[index]?.empty) ?? -1
}

const ROOM_FOR_THE_LABEL = 8 + 28
const ROOM_BELOW = 16

/** How far a form scrolls down (up, when negative) to show a field between two lines. */
export function revealShift(field: Box, top: number, bottom: number): number {
  const hiddenBelow = field.y + field.h + ROOM_BELOW - bottom
  return hiddenBelow > 0 ? hiddenBelow : Math.min(0, field.y - ROOM_FOR_THE_LABEL - top)
}
