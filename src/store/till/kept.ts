/**
 * What the till keeps on the device, apart for each business. It is read from the device at every turn, so that two
 * scans in one instant both count, and a tab sees what another one wrote.
 */
import { lostTextsBack } from '@/platform/device/latestTexts'
import { createSignal, type Source } from '@/store/base/cell'
import { readKey, writeLastingKey } from '@/store/base/deviceKeys'
import { subscribeShops } from '@/store/state/shopState'
import { shopUid } from '@/store/writes/paths'

type Kept<Value> = Source<Value> & {
  readonly read: (shop?: string) => Value
  /** Nothing removes it. */
  readonly write: (value: Value | undefined, shop?: string) => void
}

const writes = createSignal()

/** What the device refused to keep: a full disk must not empty the bill in front of a customer. */
const refused = new Map<string, string>()

void lostTextsBack.then((isChanged) => isChanged && writes.tell())

if ('document' in globalThis) {
  addEventListener('storage', ({ key }) => {
    if (key === null || key.startsWith('pos:')) writes.tell()
  })
}

export function openShop(): string {
  return shopUid() ?? 'local'
}

function subscribe(listener: () => void): () => void {
  const ends = [writes.subscribe(listener), subscribeShops(listener)]
  return () => {
    for (const end of ends) end()
  }
}

export function keepOnTill<Value>(name: string, parse: (stored: unknown) => Value): Kept<Value> {
  const latest = new Map<string, { readonly text: string | undefined; readonly value: Value }>()
  const keyOf = (shop: string) => `pos:${name}:${shop}`

  /** The same value while the stored text is the same. */
  function read(shop = openShop()): Value {
    const key = keyOf(shop)
    const text = refused.get(key) ?? readKey(key)
    const known = latest.get(key)
    if (known && known.text === text) return known.value
    const value = parse(parseJson(text))
    latest.set(key, { text, value })
    return value
  }

  function write(value: Value | undefined, shop = openShop()): void {
    const key = keyOf(shop)
    const text = value === undefined ? undefined : JSON.stringify(value)
    writeLastingKey(key, text)
    refused.delete(key)
    if (text !== undefined && readKey(key) !== text) refused.set(key, text)
    writes.tell()
  }

  return { read, write, get: () => read(), subscribe }
}

function parseJson(text: string | undefined): unknown {
  try {
    return text === undefined ? undefined : JSON.parse(text)
  } catch {
    return undefined
  }
}
