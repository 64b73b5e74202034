/** Asked at every keystroke, and a number format is slow to build. */
const separatorByLanguage = new Map<string | undefined, string>()

/** The sign that the device's number keypad offers between the whole and the fraction. */
export function decimalSeparator(): string {
  const language = globalThis.navigator?.language
  const separator = separatorByLanguage.get(language) ?? separatorIn(language)
  separatorByLanguage.set(language, separator)
  return separator
}

function separatorIn(language: string | undefined): string {
  const parts = new Intl.NumberFormat(language).formatToParts(1.5)
  return parts.find(({ type }) => type === 'decimal')?.value ?? '.'
}
