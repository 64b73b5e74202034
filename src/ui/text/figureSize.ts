/** The size of a figure in a place that holds `room` characters at full size. An amount is never broken or cut. */
export function figureSize(figure: string, fullSize: number, room: number): number {
  return Math.floor(fullSize * Math.min(1, room / figure.length))
}
