/*
 * Builds the SVG markup for a named stroke path and hands it to `Drawing`, which keeps one parse
 * for each distinct text. Name and stroke width are part of that text, so each new pair adds an
 * entry that stays; size and colour are passed beside it and add none.
 */
import { Drawing } from './Drawing'

/** Strokes on a grid of 24. The layout runs right to left: forward points left. */
const STROKES = {
  back: 'M9 5l7 7-7 7',
  forward: 'M15 5l-7 7 7 7',
  farBack: 'M6 6l6 6-6 6M13 6l6 6-6 6',
  farForward: 'M18 6l-6 6 6 6M11 6l-6 6 6 6',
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
  calendar: 'M5 6h14v14H5zM5 10.5h14M8.5 3.5V8M15.5 3.5V8',
  download: 'M12 4v11M7.5 10.5L12 15l4.5-4.5M5 20h14',
  file: 'M13.5 3.5H6v17h12V8zM13.5 3.5V8H18',
  link: 'M10 14a4 4 0 0 0 5.7 0l3.1-3.1a4 4 0 0 0-5.7-5.7L12 6.3M14 10a4 4 0 0 0-5.7 0l-3.1 3.1a4 4 0 0 0 5.7 5.7l1.1-1.1',
  printer: 'M7 8.5V4h10v4.5M7 17H4V8.5h16V17h-3M7 14h10v6H7z',
  share: 'M12 15V3.5M7.5 8L12 3.5 16.5 8M8 11.5H5v9h14v-9h-3',
  backspace: 'M9 6h11.5v12H9l-5.5-6zM12 9.5l5 5M17 9.5l-5 5',
  pause: 'M9 6v12M15 6v12',
  percent:
    'M18.5 5.5l-13 13M7.5 5a2.5 2.5 0 1 0 0 5a2.5 2.5 0 0 0 0-5M16.5 14a2.5 2.5 0 1 0 0 5a2.5 2.5 0 0 0 0-5',
  undo: 'M15 4l5 5-5 5M20 9H9.5a5.5 5.5 0 0 0 0 11H13',
}

/**
 * Taken from the keys of `STROKES`, so a new path there is a valid name at once.
 */
export type LineIconName = keyof typeof STROKES

type LineIconProps = { name: LineIconName; size?: number; color: string; stroke?: number }

/** The small signs of controls: chevrons, cross, tick, plus. */
export function LineIcon({ name, size = 18, color, stroke = 2 }: LineIconProps) {
  // The width is in grid units: 2 at size 18 draws 1.5 points. Round caps turn the half-unit
  // strokes of `more` into dots.
  const pen = `stroke="currentColor" stroke-width="${stroke}" stroke-linecap="round" stroke-linejoin="round"`
  const svg = `<svg viewBox="0 0 24 24"><path d="${STROKES[name]}" fill="none" ${pen}/></svg>`
  return <Drawing svg={svg} size={size} color={color} />
}
