/** The figure face gives each character the same share of its size. */
const CHARACTER = 0.6

/** Words beside a figure are drawn in the text face, whose letters are narrower. */
const LETTER = 0.52
const HAS_WORDS = /[\u0600-\u06FF]/

/** They take no room. */
const DIRECTION_MARKS = /[\u2066-\u2069]/g

/** Below it nobody could read the figure, and it is cut instead. */
const SMALLEST = 9

/** About how wide a figure is, or words, at this size. */
export function figureWidth(figure: string, size: number): number {
  const share = HAS_WORDS.test(figure) ? LETTER : CHARACTER
  // Some browsers draw every character a whole number of points wide.
  return figure.replace(DIRECTION_MARKS, '').length * Math.max(share * size, Math.round(share * size))
}

/** The size at which a figure fits into a place of so many points. An amount is never broken or cut. */
export function figureSize(figure: string, fullSize: number, room: number): number {
  let size = fullSize
  while (size > SMALLEST && figureWidth(figure, size) > room) size -= 0.5
  return size
}
