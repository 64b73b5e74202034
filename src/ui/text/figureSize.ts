/** The figure face gives each character the same share of its size. */
const CHARACTER = 0.6

/** Below it nobody could read the figure, and it is cut instead. */
const SMALLEST = 9

/** The size at which a figure fits into a place of so many points. An amount is never broken or cut. */
export function figureSize(figure: string, fullSize: number, room: number): number {
  if (figure.length === 0) return fullSize
  const fitting = Math.floor((2 * room) / (CHARACTER * figure.length)) / 2
  return Math.min(fullSize, Math.max(SMALLEST, fitting))
}
