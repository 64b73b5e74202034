/** The till's preferences on this device. */
import { useCallback } from 'react'
import { type PosPrefs, readPrefs } from '@/core/till/prefs'
import { useCell } from '@/store/base/cell'
import { keepOnTill } from './kept'

const prefs = keepOnTill('prefs', readPrefs)

export const getPosPrefs = prefs.read

/** A field that is given without a value goes back to its default. */
export function setPosPrefs(patch: Partial<PosPrefs>, shop?: string): void {
  prefs.write({ ...prefs.read(shop), ...patch, v: 1 }, shop)
}

export function usePosPrefs(): [PosPrefs, (patch: Partial<PosPrefs>) => void] {
  return [useCell(prefs), useCallback((patch: Partial<PosPrefs>) => setPosPrefs(patch), [])]
}
