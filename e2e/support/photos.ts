import type { Page } from '@playwright/test'

/** A photo of printed paper, with the grain that keeps it from shrinking to nothing. */
export async function takePhoto(page: Page, name: string, width: number, height: number) {
  const base64 = await page.evaluate(
    async ([wide, high]) => {
      const canvas = new OffscreenCanvas(wide, high)
      const brush = canvas.getContext('2d')
      if (!brush) throw new Error('No canvas')
      brush.fillStyle = '#8a7a62'
      brush.fillRect(0, 0, wide, high)
      brush.fillStyle = '#f4f1e8'
      brush.fillRect(wide * 0.2, high * 0.08, wide * 0.6, high * 0.84)
      brush.fillStyle = '#23262d'
      brush.font = `bold ${high / 20}px sans-serif`
      for (let line = 0; line < 9; line++) {
        brush.fillText(`نافطة ${line + 1} … ${(line + 1) * 12.5}`, wide * 0.26, high * (0.2 + line * 0.075))
      }
      const paper = brush.getImageData(0, 0, wide, high)
      for (let at = 0; at < paper.data.length; at += 4) {
        const grain = ((at * 2_654_435_761) % 23) - 11
        for (let place = at; place < at + 3; place++) paper.data[place] = (paper.data[place] ?? 0) + grain
      }
      brush.putImageData(paper, 0, 0)
      const bytes = new Uint8Array(await (await canvas.convertToBlob({ type: 'image/jpeg' })).arrayBuffer())
      let text = ''
      for (const byte of bytes) text += String.fromCharCode(byte)
      return btoa(text)
    },
    [width, height] as const,
  )
  return { name, mimeType: 'image/jpeg', buffer: Buffer.from(base64, 'base64') }
}

type Picked = Awaited<ReturnType<typeof takePhoto>>

export async function pick(page: Page, open: () => Promise<void>, files: Picked | Picked[]): Promise<void> {
  const asked = page.waitForEvent('filechooser')
  await open()
  await (await asked).setFiles(files)
}
