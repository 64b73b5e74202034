/*
 * Starts the upkeep of the indexes once, when it mounts.
 */
import { useEffect } from 'react'

import { keepIndexesReady } from './openingIndexes'

/** Draws nothing. */
export function IndexRunner() {
  useEffect(keepIndexesReady, [])
  return null
}
