/** A film of barcodes for Chromium's fake camera, which plays it over and over. */
import { writeFileSync } from 'node:fs'
import { encode } from 'uqr'

import { code128Bars } from '@/features/print/sheets/labels/code128'

/** Dark or light, row by row. One row stands for a barcode's whole height. */
type Symbol = readonly (readonly boolean[])[]

/** Upright, as a phone is held. */
const WIDTH = 480
const HEIGHT = 640

/** Each code stays in view for as long as the scanner needs to take it, and a little more. */
const FRAMES_EACH = 8
const FRAMES_A_SECOND = 10

const LEFT_HALF = [
  '0001101',
  '0011001',
  '0010011',
  '0111101',
  '0100011',
  '0110001',
  '0101111',
  '0111011',
  '0110111',
  '0001011',
]

/** By the first digit: which digits of the left half are drawn by the mirrored pattern. */
const MIRRORED = [
  '000000',
  '001011',
  '001101',
  '001110',
  '010011',
  '011001',
  '011100',
  '010101',
  '010110',
  '011010',
]

const inverted = (bits: string) => bits.replace(/./g, (bit) => (bit === '0' ? '1' : '0'))
const backwards = (bits: string) => [...bits].reverse().join('')

export function ean13(code: string): Symbol {
  const [first = 0, ...digits] = Array.from(code, Number)
  const patterns = digits.map((digit, at) => {
    const plain = LEFT_HALF[digit] ?? ''
    if (at >= 6) return inverted(plain)
    return MIRRORED[first]?.[at] === '1' ? backwards(inverted(plain)) : plain
  })
  const bits = ['101', ...patterns.slice(0, 6), '01010', ...patterns.slice(6), '101'].join('')
  return [Array.from(bits, (bit) => bit === '1')]
}

export function code128(text: string): Symbol {
  const { width, bars } = code128Bars(text)
  const row = Array.from({ length: width }, (_, x) =>
    bars.some(([start, size]) => x >= start && x < start + size),
  )
  return [row]
}

export function qrCode(text: string): Symbol {
  return encode(text).data
}

/** Black on white in the middle of the picture, as light and two fields of grey for the colours. */
function frameOf(symbol: Symbol): Buffer {
  const frame = Buffer.alloc(WIDTH * HEIGHT * 1.5, 128).fill(235, 0, WIDTH * HEIGHT)
  const columns = symbol[0]?.length ?? 0
  const isFlat = symbol.length === 1
  const module = Math.floor((WIDTH * 0.6) / columns)
  const moduleHeight = isFlat ? HEIGHT / 4 : module
  const left = Math.floor((WIDTH - columns * module) / 2)
  const top = Math.floor((HEIGHT - symbol.length * moduleHeight) / 2)
  for (let y = 0; y < symbol.length * moduleHeight; y++) {
    const row = symbol[Math.floor(y / moduleHeight)] ?? []
    for (const [column, isDark] of row.entries()) {
      const start = (top + y) * WIDTH + left + column * module
      if (isDark) frame.fill(16, start, start + module)
    }
  }
  return frame
}

export function writeFilm(file: string, symbols: readonly Symbol[]): void {
  const header = Buffer.from(`YUV4MPEG2 W${WIDTH} H${HEIGHT} F${FRAMES_A_SECOND}:1 Ip A1:1 C420\n`)
  const frames = symbols.flatMap((symbol) => {
    const frame = [Buffer.from('FRAME\n'), frameOf(symbol)]
    return Array.from({ length: FRAMES_EACH }, () => frame).flat()
  })
  writeFileSync(file, Buffer.concat([header, ...frames]))
}
