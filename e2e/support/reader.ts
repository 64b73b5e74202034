/** Runs in the page. As a barcode reader does: all the keys without a pause, and Enter. Gives the moment of the first. */
export function readInto(field: HTMLElement | SVGElement, code: string): number {
  const start = performance.timeOrigin + performance.now()
  const input = field as HTMLInputElement
  const { set } = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value') ?? {}
  for (const key of code) {
    set?.call(input, input.value + key)
    input.dispatchEvent(new Event('input', { bubbles: true }))
  }
  input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }))
  return start
}
