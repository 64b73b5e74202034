/** The size of each value as a share of the largest, from 0 to 1. The scale is never smaller than 1. */
export function scaleFor(rows: readonly { readonly value: number }[]): (value: number) => number {
  const largest = rows.reduce((most, { value }) => Math.max(most, Math.abs(value)), 1)
  return (value) => Math.abs(value) / largest
}
