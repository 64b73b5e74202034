/*
 * Pins down the rules for naming businesses and for choosing the next one. All the cases share one
 * user, 'me', whose first business has that same uid; any other owned uid is a further business of
 * his.
 */
import type { ShopEntry } from '@/store/views/shops'
import { businessAfter, businessToStart, openBusinessName, personLine } from './identity'

const owned = (uid: string): ShopEntry => ({ uid, name: uid, role: 'owner', own: true })
const employer = (uid: string): ShopEntry => ({ uid, name: uid, role: 'cashier', own: false })

it.each([
  {
    to: 'his own',
    ownHidden: false,
    shops: [owned('me'), employer('a'), employer('b')],
    next: { uid: 'me' },
  },
  {
    to: 'another employer, his own being hidden',
    ownHidden: true,
    shops: [owned('x'), employer('a'), employer('b')],
    next: { uid: 'b', name: 'b' },
  },
  { to: 'a second business of his', ownHidden: true, shops: [owned('x'), employer('a')], next: { uid: 'x' } },
  {
    to: 'the hidden one, for want of any other',
    ownHidden: true,
    shops: [employer('a')],
    next: { uid: 'me' },
  },
])('sends somebody who leaves to $to', ({ next, ...account }) => {
  // The user always leaves 'a'. With his own business hidden, another employer comes first, so 'b'
  // wins over the owned 'x'. If 'a' was the only employer, 'x' is next, and with nothing owned in
  // the list his own uid is the last resort.
  expect(businessAfter('a', { ...account, userUid: 'me' })).toEqual(next)
})

it.each([
  { who: 'an owner', shops: [owned('me')], offer: 'new' },
  { who: 'somebody whose own business is hidden', ownHidden: true, shops: [employer('a')], offer: 'own' },
  { who: 'somebody in his hidden business', ownHidden: true, shops: [owned('me')], offer: 'new' },
  {
    who: 'an account made for staff',
    staffOnly: true,
    ownHidden: true,
    shops: [employer('a')],
    offer: undefined,
  },
  { who: 'a visitor of the demo', isDemo: true, shops: [owned('me')], offer: undefined },
])(
  'offers $who to start: $offer',
  ({ shops, ownHidden = false, staffOnly = false, isDemo = false, offer }) => {
    // `ownHidden` alone does not decide. When 'me' is already in the list, as for somebody inside
    // his hidden business, there is nothing to bring back and the offer is 'new'.
    expect(businessToStart({ shops, ownHidden, userUid: 'me' }, { staffOnly, isDemo })).toBe(offer)
  },
)

it.each([
  { merchantName: ' النور ', activeShopUid: 'a', isOwnShop: false, name: 'النور' },
  { merchantName: '', activeShopUid: 'a', isOwnShop: false, name: 'a' },
  { merchantName: '', activeShopUid: 'me', isOwnShop: true, name: 'نشاطك' },
  { merchantName: '', activeShopUid: 'me', isOwnShop: false, name: 'هذا النشاط' },
])('calls the open business $name', ({ merchantName, name, ...open }) => {
  // The order of preference is the trimmed merchant name, the employer's name, then a general
  // word. 'me' is owned and so never counts as an employer, which leaves `isOwnShop` to pick
  // between the last two names.
  expect(openBusinessName(merchantName, { ...open, shops: [owned('me'), employer('a')] })).toBe(name)
})

it('names no role that is only a guess', () => {
  expect(personLine('سالم', { role: 'owner', roleKnown: true })).toBe('سالم · المالك')
  // The cashier's role is dropped because it is not known yet, and the empty name gets its
  // substitute.
  expect(personLine('', { role: 'cashier', roleKnown: false })).toBe('بدون اسم')
})
