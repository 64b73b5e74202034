/*
 * Draws a millimetre scale along one edge of a strip, first the ticks and then the numbers of the
 * tens, both placed from the inline start, so the sheet around it has to be set right to left.
 */
import type { ReactNode } from 'react'

const BLACK = '#000'

/**
 * Tens are asked for first, since they can be divided by five as well: 20 gives 4, 15 gives 2.5
 * and 17 gives 1.5.
 */
function heightOfTick(mm: number): number {
  if (mm % 10 === 0) return 4
  return mm % 5 === 0 ? 2.5 : 1.5
}

/** A tick for each millimetre from the right edge, standing on one side of the strip, every tenth with its number. */
export function Ruler({ widthMm, edge = 'top' }: { widthMm: number; edge?: 'top' | 'bottom' }): ReactNode {
  // One more than the whole millimetres, as zero has a tick too: a width of 189.1 gives 190 ticks,
  // from 0 to 189. A remaining part of a millimetre gets none.
  const ticks = Array.from({ length: Math.floor(widthMm) + 1 }, (_, mm) => mm)
  // Numbers begin 4 mm from the edge, just where the longest ticks end. Each is placed by its
  // right side and moved right by half its own width, which centres it on its tick.
  return (
    <div style={{ position: 'relative', width: '100%', height: '6mm' }}>
      {ticks.map((mm) => (
        <div
          key={mm}
          style={{
            position: 'absolute',
            insetInlineStart: `${mm}mm`,
            [edge]: 0,
            height: `${heightOfTick(mm)}mm`,
            borderInlineStart: `0.15mm solid ${BLACK}`,
          }}
        />
      ))}
      {ticks
        .filter((mm) => mm > 0 && mm % 10 === 0)
        .map((mm) => (
          <div
            key={mm}
            style={{
              position: 'absolute',
              insetInlineStart: `${mm}mm`,
              [edge]: '4mm',
              transform: 'translateX(50%)',
              fontSize: 7,
              lineHeight: 1,
            }}
          >
            {mm}
          </div>
        ))}
    </div>
  )
}
