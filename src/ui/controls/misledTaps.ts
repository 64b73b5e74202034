/**
 * Whoever finds a page slow taps twice, and means one thing. By the second tap something else may lie under his thumb:
 * the stop button of the run that he has just started, or the backdrop of the sheet that he has just opened.
 */
type Tap<Control> = {
  readonly x: number
  readonly y: number
  readonly control: Control
  /** Of a mouse alone, whose double clicks are counted by the system: 2 for the second click. */
  readonly clicks?: number
}

/** Since the page's first answer. A double tap takes less; whoever must see a thing before he taps it takes longer. */
const UNSEEN_MS = 350

/** How far apart the two taps of a thumb may land. */
const REACH = 24

/**
 * Whether a tap was meant for what lay there before. Quick taps on one control all count, and so do those on its
 * neighbours. `controlAt` tells what lies at a place by now.
 */
export function isMisled<Control>(
  tap: Tap<Control>,
  first: Tap<Control>,
  msSinceAnswer: number,
  controlAt: (x: number, y: number) => Control,
): boolean {
  const isSecond = tap.clicks ? tap.clicks > 1 : Math.hypot(tap.x - first.x, tap.y - first.y) <= REACH
  return (
    isSecond &&
    msSinceAnswer < UNSEEN_MS &&
    tap.control !== first.control &&
    controlAt(first.x, first.y) !== first.control
  )
}

/** Every press in a browser ends as a click of its page. */
export function dropMisledTaps(): void {
  let first: Tap<EventTarget | null> | undefined
  let answeredAt = 0

  const check = (click: MouseEvent) => {
    const { clientX: x, clientY: y, target, detail } = click
    // Keyboards and screen readers click without a finger.
    if (detail === 0) return
    const isMouse = 'pointerType' in click && click.pointerType === 'mouse'
    const tap = { x, y, control: controlOf(target), clicks: isMouse ? detail : undefined }
    if (first && isMisled(tap, first, click.timeStamp - answeredAt, controlAt)) {
      click.preventDefault()
      click.stopImmediatePropagation()
      return
    }
    first = tap
    // A busy page may take the second tap before it has shown anything of the first.
    answeredAt = Number.POSITIVE_INFINITY
    requestAnimationFrame((now) => {
      answeredAt = now
    })
  }
  window.addEventListener('click', check, { capture: true })
}

const controlAt = (x: number, y: number) => controlOf(document.elementFromPoint(x, y))

function controlOf(target: EventTarget | null): EventTarget | null {
  const control = target instanceof Element && target.closest('a, button, input, textarea, [tabindex]')
  return control || target
}
