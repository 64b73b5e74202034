/** Reads a JSON object of any size from the pieces of its file: member by member, and a long list in parts. */

/** A member of the object. One that is a list comes as some of its `items` at a time, and in their order. */
export type Member =
  | { readonly name: string; readonly value: unknown }
  | { readonly name: string; readonly items: readonly unknown[] }

/** The text is no JSON, or no object. */
export class NotAnObject extends Error {}

export async function* jsonMembers(
  pieces: AsyncIterable<Uint8Array> | Iterable<Uint8Array>,
): AsyncGenerator<Member> {
  const reader = new MemberReader()
  for await (const piece of pieces) yield* reader.read(piece)
  reader.end()
}

/** The marks of JSON are single bytes, which never occur inside the longer characters of UTF-8. */
const MARK = {
  quote: 0x22,
  comma: 0x2c,
  openList: 0x5b,
  backslash: 0x5c,
  closeList: 0x5d,
  openMap: 0x7b,
  closeMap: 0x7d,
}
const SPACE = 0x20
const BYTE_ORDER_MARK = [0xef, 0xbb, 0xbf]

class MemberReader {
  /** What has been read and not handed on yet: the beginning of a member, or of an item. */
  private rest: Uint8Array = new Uint8Array()
  private depth = 0
  private isInText = false
  private isEscaped = false
  private isOver = false
  /** The list whose items are being read. */
  private list: string | undefined
  private hasItems = false
  /** The last member was a list, after which only a comma or the end may follow. */
  private hasClosedList = false
  private isFirst = true
  private readonly decoder = new TextDecoder('utf-8', { fatal: true })

  end(): void {
    if (!this.isOver) throw new NotAnObject()
  }

  *read(piece: Uint8Array): Generator<Member> {
    let at = this.rest.length
    const bytes = this.joined(piece)
    let start = 0
    let lastComma: number | undefined

    for (; at < bytes.length; at++) {
      const byte = bytes[at] as number
      if (this.isInText) {
        if (this.isEscaped) this.isEscaped = false
        else if (byte === MARK.backslash) this.isEscaped = true
        else if (byte === MARK.quote) this.isInText = false
        continue
      }
      if (this.depth === 0) {
        if (byte <= SPACE) continue
        if (byte !== MARK.openMap || this.isOver) throw new NotAnObject()
        this.depth = 1
        start = at + 1
        continue
      }
      switch (byte) {
        case MARK.quote:
          this.isInText = true
          break
        case MARK.openMap:
        case MARK.openList:
          this.depth++
          if (this.depth === 2 && byte === MARK.openList) {
            this.openList(bytes.subarray(start, at))
            start = at + 1
            lastComma = undefined
          }
          break
        case MARK.closeMap:
        case MARK.closeList:
          this.depth--
          if (this.depth === 1 && this.list !== undefined) {
            if (byte !== MARK.closeList) throw new NotAnObject()
            yield this.lastItems(bytes.subarray(start, at))
            start = at + 1
          } else if (this.depth === 0) {
            if (byte !== MARK.closeMap) throw new NotAnObject()
            yield* this.member(bytes.subarray(start, at), this.isFirst)
            this.isOver = true
            start = at + 1
          }
          break
        case MARK.comma:
          if (this.depth === 1) {
            yield* this.member(bytes.subarray(start, at))
            start = at + 1
          } else if (this.depth === 2 && this.list !== undefined) lastComma = at
      }
    }

    if (this.list !== undefined && lastComma !== undefined) {
      yield this.items(bytes.subarray(start, lastComma))
      start = lastComma + 1
    }
    // A copy, so that the piece itself can be let go.
    this.rest = this.isOver ? new Uint8Array() : bytes.slice(start)
  }

  private joined(piece: Uint8Array): Uint8Array {
    const isBeginning = this.depth === 0 && !this.isOver && this.rest.length === 0
    if (isBeginning && BYTE_ORDER_MARK.every((byte, place) => piece[place] === byte)) return piece.subarray(3)
    if (this.rest.length === 0) return piece
    const bytes = new Uint8Array(this.rest.length + piece.length)
    bytes.set(this.rest)
    bytes.set(piece, this.rest.length)
    return bytes
  }

  private openList(bytes: Uint8Array): void {
    if (this.hasClosedList) throw new NotAnObject()
    const [name] = Object.keys(this.parsed(`{${this.textOf(bytes)}0}`) as object)
    this.list = name
    this.hasItems = false
  }

  private items(bytes: Uint8Array): Member {
    const items = this.parsed(`[${this.textOf(bytes)}]`) as readonly unknown[]
    // `[, 1]`
    if (items.length === 0) throw new NotAnObject()
    this.hasItems = true
    return { name: this.list as string, items }
  }

  private lastItems(bytes: Uint8Array): Member {
    const isBlank = bytes.every((byte) => byte <= SPACE)
    if (isBlank && this.hasItems) throw new NotAnObject()
    const last = isBlank ? { name: this.list as string, items: [] } : this.items(bytes)
    this.list = undefined
    this.hasClosedList = true
    this.isFirst = false
    return last
  }

  private *member(bytes: Uint8Array, mayBeMissing = false): Generator<Member> {
    const isBlank = bytes.every((byte) => byte <= SPACE)
    const { hasClosedList } = this
    this.hasClosedList = false
    this.isFirst = false
    if (isBlank && (hasClosedList || mayBeMissing)) return
    if (isBlank || hasClosedList) throw new NotAnObject()
    for (const [name, value] of Object.entries(this.parsed(`{${this.textOf(bytes)}}`) as object))
      yield { name, value }
  }

  private textOf(bytes: Uint8Array): string {
    try {
      return this.decoder.decode(bytes)
    } catch {
      throw new NotAnObject()
    }
  }

  /** The parser's own message would quote the books. */
  private parsed(text: string): unknown {
    try {
      return JSON.parse(text)
    } catch {
      throw new NotAnObject()
    }
  }
}
