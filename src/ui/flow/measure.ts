import type { Box } from './readingOrder'

export type Measurable = {
  measureInWindow(onMeasured: (x: number, y: number, w: number, h: number) => void): void
}

/** Where an element stands now. One that is not drawn, or takes no room, has no box. */
export function boxOf(element: Measurable | null | undefined): Promise<Box | undefined> {
  return new Promise((resolve) => {
    if (!element) return resolve(undefined)
    element.measureInWindow((x, y, w, h) => resolve(w > 0 && h > 0 ? { x, y, w, h } : undefined))
  })
}
