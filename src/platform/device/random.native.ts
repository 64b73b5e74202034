/*
 * Takes random values and SHA-256 hashes from the native crypto module, with the same signatures
 * as in a browser.
 */
import { CryptoDigestAlgorithm, digest, digestStringAsync, getRandomValues, randomUUID } from 'expo-crypto'

import type * as Random from './random'

export const randomBytes: typeof Random.randomBytes = (count) => getRandomValues(new Uint8Array(count))

export const randomUuid: typeof Random.randomUuid = randomUUID

export const sha256Hex: typeof Random.sha256Hex = async (content) => {
  if (typeof content === 'string') return digestStringAsync(CryptoDigestAlgorithm.SHA256, content)
  const hash = new Uint8Array(await digest(CryptoDigestAlgorithm.SHA256, content))
  // Each byte needs two digits: 10 becomes "0a", and without the padding the hash could fall short
  // of 64 characters.
  return Array.from(hash, (byte) => byte.toString(16).padStart(2, '0')).join('')
}
