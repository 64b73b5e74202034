/** A QR code as the outline of its dark squares. */

export type QrOutline = {
  readonly d: string
  /** The side of the square, in the code's own squares. */
  readonly size: number
}

/** Rows of "0" and "1", the dark ones. `margin` is the quiet zone around them. */
export function qrPath(rows: readonly string[], margin = 2): QrOutline {
  const runs = rows.flatMap((row, y) =>
    Array.from(row.matchAll(/1+/g), ({ 0: { length }, index }) => {
      return `M${index + margin} ${y + margin}h${length}v1h-${length}z`
    }),
  )
  return { d: runs.join(''), size: rows.length + 2 * margin }
}
