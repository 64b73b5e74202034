/**
 * Random UUIDs for runs that need thousands. The engine's own `randomUUID` takes ten times as long, and a browser keeps
 * each of its texts outside of the engine's memory, where the next clearing away stops the page.
 */
const UUID_BYTES = 16

const drawn = new Uint8Array(256 * UUID_BYTES)
let used = drawn.length

const DASH = 0x2d
const DIGITS = Array.from('0123456789abcdef', (digit) => digit.charCodeAt(0))

/** Needs `crypto`. */
export function randomUuid(): string {
  if (used === drawn.length) {
    crypto.getRandomValues(drawn)
    used = 0
  }
  const codes: (number | undefined)[] = []
  for (let place = 0; place < UUID_BYTES; place++) {
    const byte = markedByte(drawn[used++] ?? 0, place)
    if (place === 4 || place === 6 || place === 8 || place === 10) codes.push(DASH)
    codes.push(DIGITS[byte >> 4], DIGITS[byte & 15])
  }
  return String.fromCharCode(...(codes as number[]))
}

/** Two places tell that the rest is random. */
function markedByte(byte: number, place: number): number {
  if (place === 6) return (byte & 0x0f) | 0x40
  return place === 8 ? (byte & 0x3f) | 0x80 : byte
}
