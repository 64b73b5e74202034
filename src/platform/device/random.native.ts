import { CryptoDigestAlgorithm, digestStringAsync, getRandomValues, randomUUID } from 'expo-crypto'

import type * as Random from './random'

export const randomBytes: typeof Random.randomBytes = (count) => getRandomValues(new Uint8Array(count))

export const randomUuid: typeof Random.randomUuid = randomUUID

export const sha256Hex: typeof Random.sha256Hex = (text) =>
  digestStringAsync(CryptoDigestAlgorithm.SHA256, text)
