import { Drawing } from './Drawing'

/** Strokes on a grid of 24. The layout runs right to left: forward points left. */
const STROKES = {
  back: 'M9 5l7 7-7 7',
  forward: 'M15 5l-7 7 7 7',
  down: 'M5 9l7 7 7-7',
  up: 'M5 15l7-7 7 7',
  close: 'M6 6l12 12M18 6L6 18',
  check: 'M5 12.5l4.5 4.5L19 7.5',
  plus: 'M12 5v14M5 12h14',
  inward: 'M17 7L7 17M7 8.5V17h8.5',
  outward: 'M7 17L17 7M8.5 7H17v8.5',
  minus: 'M5 12h14',
  more: 'M5 12h.5M11.75 12h.5M18.5 12h.5',
  search: 'M11 4a7 7 0 1 0 0 14 7 7 0 0 0 0-14M16 16l4.5 4.5',
  undo: 'M15 4l5 5-5 5M20 9H9.5a5.5 5.5 0 0 0 0 11H13',
}

export type LineIconName = keyof typeof STROKES

type LineIconProps = { name: LineIconName; size?: number; color: string; stroke?: number }

/** The small signs of controls: chevrons, cross, tick, plus. */
export function LineIcon({ name, size = 18, color, stroke = 2 }: LineIconProps) {
  const pen = `stroke="currentColor" stroke-width="${stroke}" stroke-linecap="round" stroke-linejoin="round"`
  const svg = `<svg viewBox="0 0 24 24"><path d="${STROKES[name]}" fill="none" ${pen}/></svg>`
  return <Drawing svg={svg} size={size} color={color} />
}
