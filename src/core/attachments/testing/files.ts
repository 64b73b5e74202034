/** The smallest files of each kind, one character to a byte. */

export function bytesOf(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(text, (character) => character.charCodeAt(0))
}

const inBytes = (size: number) => (value: number) =>
  Array.from({ length: size }, (_, place) =>
    String.fromCharCode(Math.floor(value / 256 ** place) % 256),
  ).join('')

const two = inBytes(2)
const four = inBytes(4)

/** An archive that lists these entries and holds none of them. */
export function aZip(...names: string[]): string {
  const start = 'PK\x03\x04'
  const list = names
    .map((name) => `PK\x01\x02${'\0'.repeat(24)}${two(name.length)}${'\0'.repeat(16)}${name}`)
    .join('')
  const end = `PK\x05\x06${'\0'.repeat(4)}${two(names.length).repeat(2)}${four(list.length)}${four(start.length)}\0\0`
  return start + list + end
}

/** An older office file whose directory names these streams: a header, the table of chains, then the directory. */
export function anOleFile(...names: string[]): string {
  const CHAIN_END = 0xfffffffe
  const directorySectors = Math.ceil(names.length / 4)
  const header = [
    `\xd0\xcf\x11\xe0\xa1\xb1\x1a\xe1${'\0'.repeat(22)}${two(9)}`.padEnd(48, '\0'),
    four(1).padEnd(20, '\0'),
    four(CHAIN_END) + four(0),
    four(0) + four(0xffffffff).repeat(108),
  ].join('')
  const chain = Array.from({ length: directorySectors }, (_, place) =>
    four(place === directorySectors - 1 ? CHAIN_END : place + 2),
  )
  const table = (four(0xfffffffd) + chain.join('')).padEnd(512, '\xff')
  const directory = names.map((name) => {
    const wide = [...name].map((letter) => `${letter}\0`).join('')
    return `${wide.padEnd(64, '\0')}${two(wide.length + 2)}\x02`.padEnd(128, '\0')
  })
  return header + table + directory.join('').padEnd(directorySectors * 512, '\0')
}
