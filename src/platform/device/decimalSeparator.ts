/** The sign that the device's number keypad offers between the whole and the fraction. */
export function decimalSeparator(): string {
  const parts = new Intl.NumberFormat(globalThis.navigator?.language).formatToParts(1.5)
  return parts.find(({ type }) => type === 'decimal')?.value ?? '.'
}
