/**
 * Shows documents as they look on paper, in a page of their own: the app's looks do not reach into it, and no script
 * in it can run.
 */
import { useEffect, useRef, useState } from 'react'

export type PaperFrameProps = {
  /** The page around the document, with an element "kd" for it. Another one loads anew. */
  readonly shell: string
  readonly sheet: PaperSheet
  /** Data addresses of the pictures that the sheet names "kd-mark:0", "kd-mark:1" and so on. */
  readonly marks: readonly string[]
  /** Is read out in its place. */
  readonly label: string
  /** The page has its faces, and the sheet can be seen. */
  readonly onReady?: () => void
}

export type PaperSheet = {
  readonly html: string
  readonly zoom: number
  /** A selector: what it finds is outlined and brought into view. */
  readonly focus?: string
}

/** Fills its place. */
export function PaperFrame({ shell, sheet, marks, label, onReady }: PaperFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const [page, setPage] = useState<Document>()

  useEffect(() => {
    if (page) paint(page, sheet, marks)
  }, [page, sheet, marks])

  return (
    <iframe
      ref={frame}
      title={label}
      sandbox="allow-same-origin"
      srcDoc={shell}
      onLoad={() => {
        setPage(frame.current?.contentDocument ?? undefined)
        onReady?.()
      }}
      style={{ width: '100%', height: '100%', border: 0, display: 'block' }}
    />
  )
}

function paint(page: Document, { html, zoom, focus }: PaperSheet, marks: readonly string[]): void {
  const place = page.getElementById('kd')
  if (!place) return
  // Its pictures load only once they stand in the page, and by then they have their addresses.
  const made = page.createElement('template')
  made.innerHTML = html
  for (const picture of made.content.querySelectorAll<HTMLImageElement>('img[src^="kd-mark:"]')) {
    picture.src = marks[Number(picture.getAttribute('src')?.slice('kd-mark:'.length))] ?? ''
  }
  place.style.zoom = String(zoom)
  place.replaceChildren(made.content)

  const focused = focus && place.querySelector<HTMLElement>(focus)
  if (!focused) return
  focused.style.outline = '1.5px dashed currentColor'
  focused.style.outlineOffset = '3px'
  const centre = () => {
    const { top, height } = focused.getBoundingClientRect()
    const view = page.defaultView
    view?.scrollBy(0, top + height / 2 - view.innerHeight / 2)
  }
  centre()
  for (const picture of place.querySelectorAll('img')) picture.addEventListener('load', centre)
}
