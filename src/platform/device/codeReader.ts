/**
 * Finds barcodes in a picture, for a browser: hardly one has a reader of its own. It is large, so it is loaded when
 * a camera is first opened.
 */
import { prepareZXingModule, type ReaderOptions, readBarcodes } from 'zxing-wasm/reader'

// Left to itself, the package would fetch this file from a stranger's server.
const READER: string = require('zxing-wasm/reader/zxing_reader.wasm')

prepareZXingModule({ overrides: { locateFile: () => READER } })

const OPTIONS: ReaderOptions = {
  formats: ['EAN13', 'EAN8', 'UPCA', 'UPCE', 'Code128', 'Code39', 'Code93', 'ITF14', 'Codabar', 'QRCode'],
  textMode: 'Plain',
  tryInvert: false,
  maxNumberOfSymbols: 1,
}

export async function readCode(picture: ImageData): Promise<string | undefined> {
  const [found] = await readBarcodes(picture, OPTIONS)
  return found?.text
}
