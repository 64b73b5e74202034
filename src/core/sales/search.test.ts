import { alikeParty, partyMatches, productBegins, productMatches } from './search'

const party = { name: 'أحمد', contactName: 'فاطمة', phone2: '0912345678', taxNumber: 'TX-٧٧' }

it.each([
  { query: ' ', found: true },
  { query: 'احمد', found: true },
  { query: 'فاطمه', found: true },
  { query: '+218 91 234 5678', found: true },
  { query: '٠٩١٢٣٤', found: true },
  { query: 'tx-77', found: true },
  { query: '+218 91234', found: false },
  { query: '0', found: false },
  { query: 'سالم', found: false },
])('finds a party by "$query": $found', ({ query, found }) => {
  expect(partyMatches(party, query)).toBe(found)
})

const product = {
  name: 'مسكّن 500 ملغ',
  altNames: ['حبوب صداع'],
  // As it was typed, before such digits were turned into these.
  barcode: '٦٠٠١',
  code: 'AB-12',
  packs: [{ barcode: '7002' }],
}

it.each([
  { query: 'مسكن', found: true },
  { query: 'صداع', found: true },
  { query: 'مسكن ٥٠٠', found: true },
  { query: '٦٠٠١', found: true },
  { query: '6001', found: true },
  { query: '7002', found: true },
  { query: 'ab-١', found: true },
  { query: '600', found: false },
  { query: '12', found: false },
])('finds a product by "$query": $found', ({ query, found }) => {
  expect(productMatches(product, query)).toBe(found)
})

it.each([
  { typed: { name: 'علي الفيتورى', phone: '' }, known: 'علي الفيتوري' },
  { typed: { name: 'الفيتوري', phone: '+218 91 234 5678' }, known: 'علي الفيتوري' },
  { typed: { name: 'علي', phone: '091234567' }, known: undefined },
  { typed: { name: '', phone: '' }, known: undefined },
])('finds $known for whoever is typed as $typed', ({ typed, known }) => {
  const parties = [{ name: 'سالم' }, { name: 'علي الفيتوري', phone: '0912345678' }]
  expect(alikeParty(parties, typed)?.name).toBe(known)
})

it.each([
  { query: '٦٠', found: true },
  { query: '700', found: true },
  { query: '60-0 1', found: true },
  { query: '-', found: false },
  { query: 'مسكن', found: true },
  { query: '001', found: false },
])('finds a product by the beginning of a barcode that is typed, "$query": $found', ({ query, found }) => {
  expect(productBegins(product, query)).toBe(found)
})
