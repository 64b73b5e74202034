/**
 * The drag of a sheet's card in a browser. A browser that starts to scroll a list takes the pointer away
 * from every gesture, and only the first move of a touch can forbid it. So that move decides here whether
 * the card or the list has the finger.
 */
import { useEffect } from 'react'

import type { CardMotion } from './cardMotion'
import { type FingerPlace, MOVED_MARK, releaseSpeed } from './cardRules'
import type * as Phone from './useCardPan'

export const useCardPan: typeof Phone.useCardPan = (motion, card) => {
  useEffect(() => {
    const element: unknown = card.current
    return element instanceof HTMLElement ? listenForDrags(element, motion) : undefined
  }, [motion, card])
  return undefined
}

type Point = { readonly clientX: number; readonly clientY: number }

/** A tap may wobble this far. */
const SLOP = 6

function listenForDrags(card: HTMLElement, motion: CardMotion): () => void {
  const listening = new AbortController()
  const options = { signal: listening.signal, capture: true, passive: false }
  let press: { readonly from: Point; readonly listOffset: number | undefined } | undefined
  /** Empty until the press has become a drag. */
  let trail: FingerPlace[] = []
  let hasDragged = false

  const down = (event: Event, { clientX, clientY }: Point) => {
    hasDragged = false
    press = { from: { clientX, clientY }, listOffset: listOffsetUnder(event.target, card) }
    motion.touchDown(press.listOffset)
  }

  const grab = () => {
    hasDragged = true
    card.style.userSelect = 'none'
    getSelection()?.removeAllRanges()
    // A button under the finger lets go when it hears that something around it scrolls.
    card.dispatchEvent(new Event('scroll'))
    motion.grab()
  }

  const move = (event: Event, to: Point) => {
    if (!press) return
    const travel = to.clientY - press.from.clientY
    if (trail.length === 0) {
      const sideways = Math.abs(to.clientX - press.from.clientX)
      if (Math.max(sideways, Math.abs(travel)) < SLOP) return
      const scrollsList = press.listOffset !== undefined && (travel < 0 || press.listOffset > MOVED_MARK)
      if (scrollsList || sideways > Math.abs(travel)) return end()
      grab()
    }
    if (event.cancelable) event.preventDefault()
    trail.push({ y: to.clientY, ms: event.timeStamp })
    motion.drag(travel)
  }

  const end = (release?: Event) => {
    if (trail.length > 0) motion.release(release && releaseSpeed(trail, release.timeStamp))
    card.style.userSelect = ''
    press = undefined
    trail = []
  }

  const onlyFinger = (act: typeof down) => (event: TouchEvent) => {
    const [finger, second] = event.touches
    if (finger && !second) act(event, finger)
    else end()
  }
  card.addEventListener('touchstart', onlyFinger(down), options)
  card.addEventListener('touchmove', onlyFinger(move), options)
  card.addEventListener('touchend', end, options)
  card.addEventListener('touchcancel', () => end(), options)

  const onMouseDown = (event: PointerEvent) => {
    hasDragged = false
    // In a text field the mouse selects.
    const isInField = event.target instanceof Element && event.target.matches('input, textarea')
    if (event.button === 0 && !isInField) down(event, event)
  }
  const onMouseMove = (event: PointerEvent) => {
    move(event, event)
    if (trail.length > 0) card.setPointerCapture(event.pointerId)
  }
  card.addEventListener('pointerdown', onlyMouse(onMouseDown), options)
  window.addEventListener('pointermove', onlyMouse(onMouseMove), options)
  window.addEventListener('pointerup', onlyMouse(end), options)

  // The card has travelled with the mouse, which is therefore released over the very button that it pressed.
  const dropClickAfterDrag = (event: MouseEvent) => {
    if (hasDragged && event.detail > 0) event.stopPropagation()
  }
  card.addEventListener('click', dropClickAfterDrag, options)

  return () => listening.abort()
}

function onlyMouse(act: (event: PointerEvent) => void) {
  return (event: PointerEvent) => {
    if (event.pointerType === 'mouse') act(event)
  }
}

/** How far the list around this element is scrolled; nothing when it lies in no list. */
function listOffsetUnder(target: EventTarget | null, card: HTMLElement): number | undefined {
  if (!(target instanceof Element) || target === card) return undefined
  const outer = listOffsetUnder(target.parentElement, card)
  const isList = ['auto', 'scroll'].includes(getComputedStyle(target).overflowY)
  return isList ? Math.max(target.scrollTop, outer ?? 0) : outer
}
