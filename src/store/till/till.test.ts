/*
 * Runs the till's open cart, held sales and preferences through the device's key store, from
 * writing to reading back. Where a case needs content that the setters would not produce, it puts
 * raw text under the `pos:` keys itself. No business is open here, so calls without a shop share
 * one fallback name.
 */
import { EMPTY_CART, type TillCart } from '@/core/till/cart'
import { addFree, bumpQty, removeLine } from '@/core/till/cartLines'
import { POS_PREFS_DEFAULTS } from '@/core/till/prefs'
import { HELD_LIMIT } from '@/core/till/storedCart'
import { kv } from '@/platform/device/kv'
import { changePosCart, dropSoldCarts, getHeld, getPosCart, holdCart, recallHeld, setPosCart } from './carts'
import { getPosPrefs, setPosPrefs } from './prefs'

/**
 * Must equal the name openShop falls back to, or the raw texts below would land under keys that
 * nobody reads.
 */
const SHOP = 'local'

const aCart = (name: string): TillCart => ({ ...EMPTY_CART, lines: addFree([], name, 500).lines })

const namesHeld = () => getHeld().map(({ lines }) => lines[0]?.name)

// Clearing the keys is enough to forget earlier values too: a remembered value counts only while
// its stored text is unchanged.
beforeEach(() => {
  for (const key of kv.keys()) kv.remove(key)
})

it('drops what is unfit in a stored cart and keeps the rest of it', () => {
  const line = { key: 'a', name: 'أرز', qty: 1, unitPrice: 500, cost: 300 }
  const good = {
    ...line,
    pack: { unit: 'كرتونة', per: 24 },
    batchId: 'may',
    options: [{ kind: 'add', label: 'جبن', price: 5 }],
  }
  // Three of the four lines go: a quantity of 0, a price given as text, and null. The second line
  // stays, but loses `units` and `note`.
  const stored = {
    lines: [{ ...line, qty: 0 }, { ...good, units: [{ id: 1 }], note: 7 }, { ...line, unitPrice: '5' }, null],
    discount: { mode: 'half', value: 5 },
    channel: 'drone',
    appRef: 'x'.repeat(50),
    wholesale: false,
    delivery: { name: 'سالم', phone: 91, zoneId: '' },
  }
  kv.set(`pos:cart:${SHOP}`, JSON.stringify(stored))
  expect(getPosCart()).toEqual({
    lines: [good],
    discount: EMPTY_CART.discount,
    appRef: 'x'.repeat(40),
    wholesale: false,
    delivery: { name: 'سالم', phone: '', address: '', landmark: '', fee: '', note: '' },
  })
})

// The first two fail to parse and become undefined. The others are valid JSON, so each reader has
// to fall back by itself.
it.each(['', '{', 'null', '[]', '7'])('reads %j as nothing kept', (text) => {
  for (const name of ['prefs', 'cart', 'held']) kv.set(`pos:${name}:${SHOP}`, text)
  expect([getPosPrefs(), getPosCart(), getHeld()]).toEqual([POS_PREFS_DEFAULTS, EMPTY_CART, []])
})

it('lays preferences over the stored ones', () => {
  setPosPrefs({ printAfterSale: true, tiles: 'large', drawer: { auto: true } })
  // Turns the stored drawer into {"pin":3}, a shape the reader does not accept. The drawer is then
  // missing from the result, while `tiles` beside it survives.
  kv.set(`pos:prefs:${SHOP}`, (kv.get(`pos:prefs:${SHOP}`) ?? '').replace('"auto":true', '"pin":3'))
  // The undefined overrides the stored true in the merge, and JSON leaves the field out, which is
  // how it returns to its default.
  setPosPrefs({ printAfterSale: undefined, sound: false })
  expect(getPosPrefs()).toEqual({ v: 1, openOnStart: false, tiles: 'large', sound: false })
})

it('counts both of two changes made before the screen is drawn', () => {
  const drawn = getPosCart()
  for (const name of ['أرز', 'سكر']) {
    // Each callback gets the cart as stored at that moment. Building on `drawn` instead would lose
    // the first line.
    changePosCart((cart) => ({ ...cart, lines: addFree(cart.lines, name, 500).lines }))
  }
  expect(drawn.lines).toHaveLength(0)
  expect(getPosCart().lines).toHaveLength(2)
  expect(getPosCart()).toBe(getPosCart())
})

describe('an empty bill', () => {
  const shown = { customerId: 'salem', channel: 'app', app: 'app-1', appRef: '512' } as const
  const discount = { mode: 'amount', value: 5_000 } as const

  it.each([
    { chosen: { customerName: 'علي' } },
    { chosen: { wholesale: false } },
    { chosen: { customerId: 'salem', channel: 'delivery' } as const },
  ])('keeps $chosen for its first goods', ({ chosen: choice }) => {
    // There were no lines before either, so setPosCart does not take this for a bill just emptied
    // and clears nothing.
    changePosCart((cart) => ({ ...cart, ...choice }))
    expect(getPosCart()).toMatchObject(choice)
    changePosCart((cart) => ({ ...cart, lines: addFree(cart.lines, 'أرز', 500).lines }))
    expect(getPosCart()).toMatchObject({ ...choice, lines: [{ name: 'أرز' }] })
  })

  it.each([
    { by: 'its bin', leave: removeLine },
    { by: 'its minus', leave: (lines: TillCart['lines'], key: string) => bumpQty(lines, key, -1) },
  ])('keeps what it shows when its last goods are taken off by $by', ({ leave }) => {
    setPosCart({ ...aCart('أرز'), ...shown, wholesale: true, discount })
    changePosCart((cart) => ({ ...cart, lines: leave(cart.lines, cart.lines[0]?.key ?? '') }))
    // Going from one line to none clears `wholesale` on writing. The discount is still written,
    // but reading an empty cart leaves it out. The sale id goes as well, since it exists only with
    // lines.
    expect(getPosCart()).toEqual({ ...EMPTY_CART, ...shown, changedAt: expect.any(String) })
  })

  it('has no discount, though an older app has left one or a sheet gives it too late', () => {
    kv.set(`pos:cart:${SHOP}`, JSON.stringify({ lines: [], discount, customerId: 'salem' }))
    expect(getPosCart()).toEqual({ ...EMPTY_CART, customerId: 'salem' })
    changePosCart((cart) => ({ ...cart, discount }))
    changePosCart((cart) => ({ ...cart, lines: addFree(cart.lines, 'أرز', 500).lines }))
    expect(getPosCart().discount.value).toBe(0)
  })
})

it('keeps the id of a sale from its first line through being held, and never gives it to another', () => {
  setPosCart(aCart('أرز'))
  const { id } = getPosCart()
  expect(id).toBeTruthy()
  holdCart()
  setPosCart(aCart('سكر'))
  expect(getPosCart().id).not.toBe(id)
  // Recalling swaps the two: the open sale takes a place among the held ones. The id passed here
  // is that of the held entry, while the sale's own id travels in `saleId` and comes back as the
  // cart's `id`.
  expect(recallHeld(getHeld()[0]?.id ?? '')).toBe(true)
  expect(getPosCart()).toMatchObject({ id, lines: [{ name: 'أرز' }] })
  expect(getPosCart()).not.toHaveProperty('heldAt')
  expect(namesHeld()).toEqual(['سكر'])
})

it('holds twenty sales and still swaps one for the open one', () => {
  expect(holdCart()).toBe(false)
  for (let at = 0; at < HELD_LIMIT; at++) {
    setPosCart(aCart(`${at}`))
    expect(holdCart()).toBe(true)
  }
  setPosCart(aCart('open'))
  expect(holdCart()).toBe(false)
  // Works although the list is full, because one sale leaves as another enters and the count stays
  // at the limit. The open one goes to the end.
  expect(recallHeld(getHeld()[0]?.id ?? '')).toBe(true)
  expect([getPosCart().lines[0]?.name, getHeld().length, namesHeld().at(-1)]).toEqual([
    '0',
    HELD_LIMIT,
    'open',
  ])
  expect(recallHeld('unknown')).toBe(false)
})

it('clears away what was sold before the app could', () => {
  setPosCart(aCart('held'))
  holdCart()
  setPosCart(aCart('open'))
  const sold = new Set([getPosCart().id, getHeld()[0]?.saleId])
  // This cart has a key of its own, and dropSoldCarts reads only the shop that is open.
  setPosCart(aCart('open'), 'another')
  dropSoldCarts((id) => sold.has(id))
  expect([getPosCart(), getHeld(), getPosCart('another').lines.length]).toEqual([EMPTY_CART, [], 1])
})

it('keeps the bill while the device has no room to store it', () => {
  const set = jest.spyOn(kv, 'set').mockImplementation(() => {
    throw new Error('full')
  })
  jest.spyOn(console, 'warn').mockImplementation(() => {})
  // After writing, the store reads the key back, finds that the text differs and keeps it in
  // memory, where reads look first.
  setPosCart(aCart('أرز'))
  expect(getPosCart().lines).toHaveLength(1)
  set.mockRestore()
  // Emptying also drops the text kept in memory. Clearing the device's keys before a test would
  // not reach it.
  setPosCart(EMPTY_CART)
  expect(getPosCart()).toBe(EMPTY_CART)
})
