/*
 * Draws a picture inside the browser page and hands it back as a JPEG in the shape that
 * Playwright's file inputs take. The subject picks one of two drawings, a letterhead lying at an
 * angle or a receipt held straight, and both then get the same grain. The drawing code runs in the
 * page and cannot see this module, so the sizes travel as arguments and the picture returns as
 * base64 text.
 */
import type { Page } from '@playwright/test'

/** A sheet of A4 as it comes from the printer's shop. Lengths are millimetres. */
export const LETTERHEAD = { frame: 9, headEnds: 38, footStarts: 278 }

type Subject = 'receipt' | 'letterhead'

/** A photo of printed paper, with the grain that keeps it from shrinking to nothing. */
export async function takePhoto(
  page: Page,
  name: string,
  width: number,
  height: number,
  subject: Subject = 'receipt',
) {
  const base64 = await page.evaluate(
    async ([wide, high, shown, { frame, headEnds, footStarts }]) => {
      const canvas = new OffscreenCanvas(wide, high)
      const brush = canvas.getContext('2d')
      if (!brush) throw new Error('No canvas')
      brush.fillStyle = '#8a7a62'
      brush.fillRect(0, 0, wide, high)
      if (shown === 'letterhead') {
        // Held a little askew, with the hand's shadow over one corner.
        const scale = (wide * 0.74) / 210
        // The steps run from the last to the first: the sheet is centred on the origin, scaled,
        // turned by 0.04 radians and moved to the middle of the photo. From here a unit is a
        // millimetre; a photo 1000 wide has 740 / 210, about 3.5 pixels for each.
        brush.translate(wide / 2, high / 2)
        brush.rotate(0.04)
        brush.scale(scale, scale)
        brush.translate(-210 / 2, -297 / 2)
        brush.fillStyle = '#f6f4ee'
        brush.fillRect(0, 0, 210, 297)
        brush.strokeStyle = '#7a1f2b'
        brush.lineWidth = 1
        // The stroke is 1 wide around its path, so its inner edge lies at 9 and 201 across.
        brush.strokeRect(frame - 0.5, frame - 0.5, 211 - 2 * frame, 298 - 2 * frame)
        brush.fillStyle = '#7a1f2b'
        brush.font = 'bold 13px sans-serif'
        brush.textAlign = 'center'
        brush.fillText('شركة الواحة للتجارة', 105, 27)
        brush.fillRect(20, headEnds - 1, 170, 1)
        brush.font = '4px sans-serif'
        brush.fillText('طرابلس · شارع الجمهورية · 091 234 5678', 105, footStarts + 5)
        brush.resetTransform()
        const shadow = brush.createLinearGradient(wide * 0.4, high * 0.5, wide, high)
        shadow.addColorStop(0, 'rgba(0,0,0,0)')
        shadow.addColorStop(1, 'rgba(0,0,0,0.35)')
        brush.fillStyle = shadow
        brush.fillRect(0, 0, wide, high)
      } else {
        brush.fillStyle = '#f4f1e8'
        brush.fillRect(wide * 0.2, high * 0.08, wide * 0.6, high * 0.84)
        brush.fillStyle = '#23262d'
        brush.font = `bold ${high / 20}px sans-serif`
        for (let line = 0; line < 9; line++) {
          brush.fillText(`نافطة ${line + 1} … ${(line + 1) * 12.5}`, wide * 0.26, high * (0.2 + line * 0.075))
        }
      }
      const paper = brush.getImageData(0, 0, wide, high)
      for (let at = 0; at < paper.data.length; at += 4) {
        // From -11 to 11, and the same on every run: the first pixel gets -11, the second 10. The
        // array clamps what passes 255.
        const grain = ((at * 2_654_435_761) % 23) - 11
        for (let place = at; place < at + 3; place++) paper.data[place] = (paper.data[place] ?? 0) + grain
      }
      brush.putImageData(paper, 0, 0)
      const bytes = new Uint8Array(await (await canvas.convertToBlob({ type: 'image/jpeg' })).arrayBuffer())
      let text = ''
      for (const byte of bytes) text += String.fromCharCode(byte)
      return btoa(text)
    },
    [width, height, subject, LETTERHEAD] as const,
  )
  return { name, mimeType: 'image/jpeg', buffer: Buffer.from(base64, 'base64') }
}
