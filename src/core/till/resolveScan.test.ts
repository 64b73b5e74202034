/*
 * Checks which record a scanned or typed code leads to, and what is returned when it leads to
 * none. One shared catalogue holds deliberate clashes, so the tests fix the order in which the
 * kinds of record are tried as well as the matching itself. A leading count is split off before
 * the lookup.
 */
import { aStyle } from '@/core/catalogue/testing/fixtures'
import { aMenuEntry, aProduct, aSerialUnit } from '@/core/stock/testing/fixtures'
import { aSubscription } from '@/core/trade/testing/fixtures'
import { resolveScan, type ScanContext } from './resolveScan'

/**
 * Milk shares "111" with the shirt, and its carton shares "222" with the cap, both sizes of one
 * style. Dough comes before pizza under "p1", so the dish wins by its menu entry and not by its
 * place. "628100" is also a merged name of the paper, while "555" is merely an alternative one.
 */
const context: ScanContext = {
  products: [
    aProduct({ id: 'shirt', barcode: '111' }),
    aProduct({ id: 'cap', barcode: '222' }),
    aProduct({ id: 'sock', barcode: '333' }),
    aProduct({
      id: 'milk',
      barcode: '111',
      code: 'ab12',
      packs: [{ unit: 'كرتونة', per: 12, barcode: '222' }],
    }),
    aProduct({ id: 'dough', code: 'p1' }),
    aProduct({ id: 'paper', name: 'ورق', altNames: ['628100', 'قرطاس', '555'], mergedNames: ['628100'] }),
    aProduct({ id: 'scroll', name: 'قرطاس' }),
    aProduct({ id: 'pizza', code: 'p1' }),
  ],
  styles: [
    aStyle({ variants: ['shirt', 'cap', 'sock'].map((productId) => ({ productId, size: productId })) }),
  ],
  serialUnits: [aSerialUnit({ serial: 'SN1001', productId: 'deleted' })],
  menu: [aMenuEntry({ id: 'pizza' })],
  members: {
    memberSubs: [
      aSubscription({ customerId: 'ali', cardCode: 'CARD-0012' }),
      aSubscription({ customerId: 'ali', cardCode: '777' }),
      aSubscription({ customerId: 'omar', cardCode: '777' }),
    ],
  },
}

it.each([
  { why: 'a plain product before a variant', text: '١١١', hit: { kind: 'product', product: { id: 'milk' } } },
  { why: 'a pack before a variant', text: '222', hit: { kind: 'pack', pack: { per: 12 } } },
  { why: 'a variant', text: '333', hit: { kind: 'variant', product: { id: 'sock' } } },
  { why: 'a device, however its number is spaced', text: 'sn-10 01', hit: { kind: 'unit' } },
  { why: 'an item code in any case', text: 'AB12', hit: { kind: 'product', via: 'code' } },
  { why: 'the dish among products of one code', text: 'p1', hit: { kind: 'menu', product: { id: 'pizza' } } },
  {
    why: 'the barcode of goods merged into it',
    text: '٦٢٨١٠٠',
    hit: { kind: 'product', product: { id: 'paper' } },
  },
  { why: 'a member by the digits of his card', text: '0012', hit: { kind: 'member', customerId: 'ali' } },
])('finds $why', ({ text, hit }) => {
  // The match is partial: a row names only the fields that decide it.
  expect(resolveScan(text, context).hit).toMatchObject(hit)
})

// A count of zero is dropped and the code kept, but 0.0004 rounds to zero at three decimals, so
// the whole text is treated as an unknown code. A count alone must stop before the lookup, since
// an empty code would equal the blank codes of products.
it.each([
  { why: 'a card that two customers share', text: '777', result: { code: '777' } },
  { why: 'a word that only helps to find goods', text: '555', result: { code: '555' } },
  { why: 'a name, which the search looks for', text: 'قرطاس', result: { code: 'قرطاس' } },
  { why: 'a quantity before an unknown code', text: '2.5 x 999', result: { code: '999', qty: 2.5 } },
  { why: 'a quantity of zero', text: '0*999', result: { code: '999' } },
  { why: 'less than a scale shows', text: '0.0004*999', result: { code: '0.0004*999' } },
  { why: 'a quantity alone, though products have no code', text: '3×', result: { code: '', qty: 3 } },
])('finds nothing for $why', ({ text, result }) => {
  expect(resolveScan(text, context)).toEqual(result)
})
