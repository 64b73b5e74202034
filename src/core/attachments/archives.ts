/**
 * The names inside two kinds of archive, which tell what an office file is. The files come from anywhere: every read
 * stays within their bytes, and the work is bounded whatever they claim of themselves.
 */

const MOST_NAMES = 10_000

const viewOf = ({ buffer, byteOffset, byteLength }: Uint8Array) =>
  new DataView(buffer, byteOffset, byteLength)

/** Each byte as one character. */
export function plainText(bytes: Uint8Array): string {
  let text = ''
  for (const byte of bytes) text += String.fromCharCode(byte)
  return text
}

const ZIP_END = 0x06054b50
const ZIP_END_SIZE = 22
const ZIP_ENTRY = 0x02014b50
const ZIP_ENTRY_SIZE = 46
const LONGEST_COMMENT = 65_535

/** The entries that a ZIP archive lists at its end; nothing where that list is broken. */
export function zipNames(bytes: Uint8Array): string[] | undefined {
  const view = viewOf(bytes)
  const end = zipEnd(view)
  if (end === undefined) return undefined

  const count = view.getUint16(end + 10, true)
  const size = view.getUint32(end + 12, true)
  let at = view.getUint32(end + 16, true)
  // An offset of all ones stands for a longer one, which only archives of gigabytes have.
  if (at === 0xffffffff || at + size > bytes.length) return undefined

  const names: string[] = []
  while (names.length < Math.min(count, MOST_NAMES)) {
    const nameAt = at + ZIP_ENTRY_SIZE
    if (nameAt > bytes.length || view.getUint32(at, true) !== ZIP_ENTRY) return undefined
    const nameEnd = nameAt + view.getUint16(at + 28, true)
    if (nameEnd > bytes.length) return undefined
    names.push(plainText(bytes.subarray(nameAt, nameEnd)))
    at = nameEnd + view.getUint16(at + 30, true) + view.getUint16(at + 32, true)
  }
  return names
}

function zipEnd(view: DataView): number | undefined {
  const last = view.byteLength - ZIP_END_SIZE
  for (let at = last; at >= Math.max(0, last - LONGEST_COMMENT); at--) {
    if (view.getUint32(at, true) === ZIP_END) return at
  }
  return undefined
}

/** Sector numbers from here on end a chain. */
const CHAIN_END = 0xfffffffa
const OLE_HEADER_SIZE = 512
const OLE_ENTRY_SIZE = 128
const MOST_EXTENSION_SECTORS = 1000
const MOST_DIRECTORY_SECTORS = 4096

/** The streams in the directory of an OLE2 file, which is what older office files are. */
export function oleNames(bytes: Uint8Array): string[] | undefined {
  if (bytes.length < OLE_HEADER_SIZE) return undefined
  const view = viewOf(bytes)
  const shift = view.getUint16(30, true)
  if (shift !== 9 && shift !== 12) return undefined

  const sectorSize = 2 ** shift
  const startOf = (sector: number) => (sector + 1) * sectorSize
  const isInside = (sector: number) => sector < CHAIN_END && startOf(sector) + sectorSize <= bytes.length
  const table = sectorsOfTable(view, sectorSize, startOf, isInside)

  const names: string[] = []
  let sector = view.getUint32(48, true)
  for (let walked = 0; walked < MOST_DIRECTORY_SECTORS && isInside(sector); walked++) {
    for (let at = startOf(sector); at < startOf(sector) + sectorSize; at += OLE_ENTRY_SIZE) {
      const name = oleName(view, at)
      if (name !== undefined) names.push(name)
      if (names.length >= MOST_NAMES) return names
    }
    const perSector = sectorSize / 4
    const tableSector = table[Math.floor(sector / perSector)]
    if (tableSector === undefined) return names
    const nextAt = startOf(tableSector) + (sector % perSector) * 4
    if (nextAt + 4 > bytes.length) return names
    sector = view.getUint32(nextAt, true)
  }
  return names
}

/** The sectors that hold the table of chains: 109 are named in the header, the others in sectors of their own. */
function sectorsOfTable(
  view: DataView,
  sectorSize: number,
  startOf: (sector: number) => number,
  isInside: (sector: number) => boolean,
): number[] {
  const sectors: number[] = []
  for (let at = 76; at < OLE_HEADER_SIZE; at += 4) {
    const sector = view.getUint32(at, true)
    if (sector >= CHAIN_END) break
    sectors.push(sector)
  }

  const count = Math.min(view.getUint32(72, true), MOST_EXTENSION_SECTORS)
  let extension = view.getUint32(68, true)
  for (let read = 0; read < count && isInside(extension); read++) {
    const next = startOf(extension) + sectorSize - 4
    for (let at = startOf(extension); at < next; at += 4) {
      const sector = view.getUint32(at, true)
      if (sector < CHAIN_END) sectors.push(sector)
    }
    extension = view.getUint32(next, true)
  }
  return sectors
}

function oleName(view: DataView, at: number): string | undefined {
  const size = view.getUint16(at + 64, true)
  if (view.getUint8(at + 66) === 0 || size < 2 || size > 64) return undefined
  let name = ''
  // The last two bytes end the name.
  for (let place = 0; place + 1 < size - 2; place += 2) {
    name += String.fromCharCode(view.getUint16(at + place, true))
  }
  return name
}
