import type { ElementHandle } from '@playwright/test'

/**
 * Types at the start of a frame, and gives the time until the first frame that shows the outcome has been painted.
 * The outcome is there when the text of `watched` has changed.
 */
export function timeOfTyping(input: ElementHandle, text: string, watched: string): Promise<number> {
  return input.evaluate(
    async (element, { text, watched }) => {
      const before = document.querySelector(watched)?.textContent
      await new Promise(requestAnimationFrame)
      const start = performance.now()
      Reflect.set(HTMLInputElement.prototype, 'value', text, element)
      element.dispatchEvent(new Event('input', { bubbles: true }))
      await Promise.resolve()
      while (document.querySelector(watched)?.textContent === before) {
        if (performance.now() - start > 5_000) throw new Error(`Typing "${text}" changed nothing`)
        await new Promise(requestAnimationFrame)
      }
      // A message sent during a frame arrives once that frame has been laid out and painted.
      const { port1, port2 } = new MessageChannel()
      await new Promise((resolve) => {
        port1.onmessage = resolve
        port2.postMessage(0)
      })
      return performance.now() - start
    },
    { text, watched },
  )
}
