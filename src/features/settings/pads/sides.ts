/** The sides of a frame, as they are read out and moved without a finger. */
import type { Side } from '@/core/settings/frame'

/** To the right, and down. */
export type Step = readonly [number, number]

export const SIDE_NAMES: Readonly<Record<Side, string>> = {
  top: 'الحافة العليا',
  bottom: 'الحافة السفلى',
  right: 'الحافة اليمنى',
  left: 'الحافة اليسرى',
}

/** One step into the page. */
export const INWARD: Readonly<Record<Side, Step>> = {
  top: [0, 1],
  bottom: [0, -1],
  right: [-1, 0],
  left: [1, 0],
}

export const ARROW_KEYS = new Map<string, Step>([
  ['ArrowUp', [0, -1]],
  ['ArrowDown', [0, 1]],
  ['ArrowRight', [1, 0]],
  ['ArrowLeft', [-1, 0]],
])
