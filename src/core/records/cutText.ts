/** Typed text for the fields of a product or a batch that have a greatest length. */
import { cleanText } from './record'

/** Trimmed and cut to its first characters, or nothing where it is blank. */
export function cleanCutText(text: string | null | undefined, maxLength: number): string | undefined {
  return cleanText(text)?.slice(0, maxLength)
}
