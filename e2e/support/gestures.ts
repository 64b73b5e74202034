/** A real finger and a real mouse on a row: the browser makes its own events of them, scrolling included. */
import type { Locator } from '@playwright/test'

export type Pointer = 'finger' | 'mouse'

type Point = { readonly x: number; readonly y: number }

type Stroke = { readonly by?: Partial<Point>; readonly holdMs?: number }

const STEPS = 12
const FRAME_MS = 16

/** Comes to rest before it lets go, so that where it ends counts and not its speed. Towards the left is below 0. */
export function swipe(target: Locator, pointer: Pointer, by: Partial<Point>): Promise<void> {
  return stroke(target, pointer, { by, holdMs: 200 })
}

export function longPress(target: Locator, pointer: Pointer): Promise<void> {
  return stroke(target, pointer, { holdMs: 700 })
}

async function stroke(target: Locator, pointer: Pointer, { by, holdMs = 0 }: Stroke): Promise<void> {
  // Waits until it stands still and nothing covers it.
  await target.click({ trial: true })
  const box = await target.boundingBox()
  if (!box) throw new Error('The target is not on screen.')
  const { x: dx = 0, y: dy = 0 } = by ?? {}
  const start = { x: box.x + (box.width - dx) / 2, y: box.y + box.height / 2 }
  const page = target.page()
  const hand = await handOf(target, pointer)

  await hand.down(start)
  for (let step = 1; by && step <= STEPS; step++) {
    await hand.move({ x: start.x + (dx * step) / STEPS, y: start.y + (dy * step) / STEPS })
    await page.waitForTimeout(FRAME_MS)
  }
  await page.waitForTimeout(holdMs)
  await hand.up()
}

async function handOf(target: Locator, pointer: Pointer) {
  const page = target.page()
  if (pointer === 'mouse') {
    const move = ({ x, y }: Point) => page.mouse.move(x, y)
    return { down: (at: Point) => move(at).then(() => page.mouse.down()), move, up: () => page.mouse.up() }
  }
  const browser = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Point[]) =>
    browser.send('Input.dispatchTouchEvent', { type, touchPoints })
  return {
    down: (at: Point) => touch('touchStart', at),
    move: (to: Point) => touch('touchMove', to),
    up: () => touch('touchEnd'),
  }
}
