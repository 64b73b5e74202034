/** The addresses of documents and of fields. What the real client or its server would refuse is refused here. */
import { randomBytes } from '@/platform/device/random'
import { invalidArgument } from './databaseError'
import { utf8Length } from './values/size'
import type { FieldPath } from './values/value'

const MAX_ID_BYTES = 1500
const ID_LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789'

/**
 * Where a document is: the path of its collection, and its id. Kept apart, they are texts that exist already
 * and that a `Map` has hashed; a whole path would have to be made and hashed anew for every document.
 */
export type Address = { readonly collection: string; readonly id: string }

export function pathOf({ collection, id }: Address): string {
  return `${collection}/${id}`
}

export function addressOf(path: string): Address {
  const collection = parentPath(path)
  return { collection, id: path.slice(collection.length + 1) }
}

export function randomId(): string {
  return Array.from(randomBytes(20), (byte) => ID_LETTERS[byte % ID_LETTERS.length]).join('')
}

/** No caller can use a name like `__this__`, which leaves them free for the database's own notes. */
export function isReserved(name: string): boolean {
  return name[0] === '_' && name.length >= 4 && name.startsWith('__') && name.endsWith('__')
}

export function lastSegment(path: string): string {
  return path.slice(path.lastIndexOf('/') + 1)
}

let lastParent = ''

/** Empty for a collection at the root. Neighbours get the very same text, which is then kept and hashed once. */
export function parentPath(path: string): string {
  const isNeighbour = path[lastParent.length] === '/' && !path.includes('/', lastParent.length + 1)
  if (!isNeighbour || !path.startsWith(lastParent)) {
    lastParent = path.slice(0, Math.max(path.lastIndexOf('/'), 0))
  }
  return lastParent
}

type PathKind = 'document' | 'collection'

/** The path of a `kind` that `pieces` name below the root or below a parent, whose own path is sound. */
export function checkedPath(
  kind: PathKind,
  pieces: readonly string[],
  parent?: { readonly type: PathKind; readonly path: string },
): string {
  if (pieces[0] === '') throw invalidArgument('A path cannot be empty.')
  const segments = parent ? [parent.path] : []
  let depth = parent?.type === 'collection' ? 1 : 0
  for (const piece of pieces) {
    for (const id of idsIn(piece)) {
      checkId(id)
      segments.push(id)
      depth++
    }
  }

  const path = segments.join('/')
  if (path === '' || (depth % 2 === 0) !== (kind === 'document')) {
    throw invalidArgument(`"${path}" has the wrong number of segments for a ${kind}.`)
  }
  return path
}

/** The document that `pieces` name below the root, or below a collection whose own path is sound. */
export function checkedAddress(
  pieces: readonly string[],
  parent?: { readonly type: 'collection'; readonly path: string },
): Address {
  const id = pieces[0]
  const isJustAnId = pieces.length === 1 && typeof id === 'string' && id !== '' && !id.includes('/')
  if (!parent || !isJustAnId) return addressOf(checkedPath('document', pieces, parent))
  checkId(id)
  return { collection: parent.path, id }
}

function idsIn(piece: string): string[] {
  if (typeof piece !== 'string' || piece.includes('//')) throw invalidArgument(`"${piece}" is not a path.`)
  const ids = piece.includes('/') ? piece.split('/') : [piece]
  return ids.filter((id) => id !== '')
}

function checkId(id: string): void {
  const isTooLong = id.length * 3 > MAX_ID_BYTES && utf8Length(id) > MAX_ID_BYTES
  if (id === '.' || id === '..' || isReserved(id) || isTooLong) {
    throw invalidArgument(`"${id}" cannot be an id.`)
  }
}

export function checkFieldName(name: string): void {
  if (name === '' || isReserved(name)) throw invalidArgument(`"${name}" cannot be the name of a field.`)
}

export function parseFieldPath(dotted: string): FieldPath {
  if (/[~*/[\]]/.test(dotted)) throw invalidArgument(`The field path "${dotted}" holds one of ~ * / [ ].`)
  const path = dotted.split('.')
  for (const name of path) checkFieldName(name)
  return path
}
