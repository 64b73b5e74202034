/** A line of text that shows whether it is still as it was written: a checksum, a space, the text and the line's end. */
import { sha256Hex } from '@/platform/device/random'

/** Browsers have one. A phone's engine runs a loop of ours many times slower than its own code. */
const HAS_COMPILER = 'WebAssembly' in globalThis

/** Longer texts are better left to a phone's native hash than to our own sum. */
const LONG_TEXT = HAS_COMPILER ? Infinity : 10_000

/** The length of that hash. */
const HASH_DIGITS = 64

export async function sealed(text: string): Promise<string> {
  return `${text.length < LONG_TEXT ? sumOf(text) : await sha256Hex(text)} ${text}\n`
}

/** Nothing for a line that was damaged. */
export async function unsealed(line: string): Promise<string | undefined> {
  const digits = line.indexOf(' ')
  const text = line.slice(digits + 1, -1)
  const checksum = digits === HASH_DIGITS ? await sha256Hex(text) : sumOf(text)
  return line.endsWith('\n') && line.startsWith(checksum) && checksum.length === digits ? text : undefined
}

/** An even number. A short function that is called often is compiled sooner than one long loop. */
const CHARACTERS_PER_CALL = 128

/** Every step can be undone, so damage within one step always shows. */
function sumOf(text: string): string {
  let sum = text.length
  for (let start = 0; start < text.length; start += CHARACTERS_PER_CALL)
    sum = mixed(sum, text, start, Math.min(start + CHARACTERS_PER_CALL, text.length))
  return (sum >>> 0).toString(16)
}

function mixed(seed: number, text: string, start: number, end: number): number {
  let sum = seed
  for (let index = start; index < end; index += 2) {
    const next = index + 1 < end ? text.charCodeAt(index + 1) : 0
    sum = Math.imul(sum ^ (text.charCodeAt(index) | (next << 16)), 0x9e3779b1)
    sum ^= sum >>> 15
  }
  return sum
}
