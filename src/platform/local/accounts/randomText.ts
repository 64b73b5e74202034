/** Ids, tokens and codes that nobody can guess. */
import { randomBytes } from '@/platform/device/random'

export const DIGITS = '0123456789'

const LETTERS_AND_DIGITS = `ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz${DIGITS}`

export function randomText(length: number, alphabet = LETTERS_AND_DIGITS): string {
  // Bytes past the last whole round of the alphabet are thrown away, or its first letters would come oftener.
  const fairBelow = 256 - (256 % alphabet.length)
  let text = ''
  while (text.length < length) {
    for (const byte of randomBytes(length - text.length)) {
      if (byte < fairBelow) text += alphabet[byte % alphabet.length]
    }
  }
  return text
}

/** For a user or a business, shaped as Firebase's. */
export const newUid = () => randomText(28)

/** As long as a key: whoever tries tokens must never find one. */
export const newToken = () => randomText(43)
