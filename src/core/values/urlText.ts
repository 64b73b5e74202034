/** A text as one part of an address. Half an emoji, as a text that was cut may end with, would make the encoding throw. */
export function urlText(text: string): string {
  return encodeURIComponent(text.replace(/[\uD800-\uDFFF]/gu, '\uFFFD'))
}
