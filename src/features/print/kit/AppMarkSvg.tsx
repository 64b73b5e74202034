import type { ReactNode } from 'react'

/** Down the right side of the receipt, back along its torn edge, and up the left. */
const RECEIPT = [
  'M16 10.5H32Q34.5 10.5 34.5 13V37.4',
  'L31 35.2L27.5 37.4L24 35.2L20.5 37.4L17 35.2L13.5 37.4',
  'V13Q13.5 10.5 16 10.5Z',
].join('')

const LINES = [
  { x: 16.6, y: 17, width: 10.4 },
  { x: 18.8, y: 21.2, width: 8.2 },
  { x: 17.6, y: 25.4, width: 9.4 },
]

/** The app's own mark. It says nothing that the text beside it doesn't. */
export function AppMarkSvg({ size, mono }: { size: string; mono?: boolean }): ReactNode {
  const tile = mono ? '#000000' : '#2247c7'
  return (
    <svg aria-hidden viewBox="0 0 48 48" style={{ width: size, height: size, flexShrink: 0 }}>
      <rect width="48" height="48" rx="12" fill={tile} />
      <path fill="#ffffff" d={RECEIPT} />
      <rect x="29.4" y="14.6" width="1.5" height="19.4" rx="0.75" fill={mono ? '#000000' : '#b4bd12'} />
      {LINES.map(({ x, y, width }) => (
        <rect
          key={y}
          x={x}
          y={y}
          width={width}
          height="2.1"
          rx="1.05"
          fill={tile}
          opacity={mono ? 1 : 0.62}
        />
      ))}
      <rect x="16.6" y="29.9" width="10.4" height="2.8" rx="1.4" fill={tile} />
    </svg>
  )
}
