/** Printing a page of HTML. In a browser that is its own dialog, which also makes the files. */
import { Asset } from 'expo-asset'

export type PrintablePage = {
  readonly html: string
  readonly widthMm: number
  readonly heightMm: number
  readonly isRoll: boolean
}

/** A roll is measured by how many pages of this height it fills. */
export const PROBE_MM = 2

const PIXELS_PER_MM = 96 / 25.4

/** It stays until the next one: some browsers still read the page when the dialog is already open. */
let lastFrame: HTMLIFrameElement | undefined

const FACES_WAIT_MS = 3_000

/**
 * On a weak line a face may never come, and no browser prints a page that is still loading. Then the loading ends here,
 * and the page is printed in a face of the device.
 */
async function whenLoaded(frame: HTMLIFrameElement): Promise<void> {
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }))
  let timer: ReturnType<typeof setTimeout> | undefined
  const outOfTime = new Promise<void>((resolve) => {
    const look = () => {
      const page = frame.contentDocument
      // A long document may take longer to be read.
      if (page?.URL !== 'about:srcdoc' || page.readyState === 'loading')
        timer = setTimeout(look, FACES_WAIT_MS)
      else {
        frame.contentWindow?.stop()
        resolve()
      }
    }
    timer = setTimeout(look, FACES_WAIT_MS)
  })
  await Promise.race([loaded.then(() => frame.contentDocument?.fonts.ready), outOfTime])
  clearTimeout(timer)
}

/** Lays the page out, unseen. No script in it can run. */
async function openFrame(html: string, widthMm: number): Promise<HTMLIFrameElement> {
  const frame = document.createElement('iframe')
  frame.setAttribute('sandbox', 'allow-same-origin allow-modals')
  frame.setAttribute('aria-hidden', 'true')
  frame.tabIndex = -1
  frame.style.cssText = `position:fixed;top:0;left:0;z-index:-1;width:${widthMm}mm;height:100vh;border:0;opacity:0;pointer-events:none`
  frame.srcdoc = html
  const loaded = whenLoaded(frame)
  document.body.append(frame)
  await loaded
  return frame
}

/** How many pages of `PROBE_MM` the tallest part of a roll fills. Each part begins a page of its own. */
export async function countProbePages(html: string, widthMm: number): Promise<number> {
  const frame = await openFrame(html, widthMm)
  try {
    const parts = frame.contentDocument?.querySelector('.kd-copy')?.children ?? []
    const heights = Array.from(parts, (part) => part.getBoundingClientRect().height)
    return Math.ceil(Math.max(0, ...heights) / PIXELS_PER_MM / PROBE_MM)
  } finally {
    frame.remove()
  }
}

/** Fails where the user dismissed the dialog. "opened": a browser does not tell what he did with it. */
export async function printPage({ html, widthMm }: PrintablePage): Promise<'printed' | 'opened'> {
  lastFrame?.remove()
  lastFrame = await openFrame(html, widthMm)
  lastFrame.contentWindow?.print()
  return 'opened'
}

/** A browser makes files in the same dialog, and proposes the page's title as the name. */
export async function sharePage(page: PrintablePage, name: string, _dialogTitle: string): Promise<void> {
  const title = document.title
  document.title = name.replace(/\.pdf$/, '')
  try {
    await printPage(page)
  } finally {
    document.title = title
  }
}

/** Where a bundled file is found. */
export async function addressOfFile(file: number): Promise<string> {
  return Asset.fromModule(file).uri
}
