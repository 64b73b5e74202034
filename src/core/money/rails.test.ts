/*
 * Checks how a payment method id leads to a rail, where that rail's payouts can land, and which id
 * a new delivery app gets. Rails are built from the settings on each lookup, except for the card
 * rail, which is one shared constant.
 */
import { appMethodId, appRail, CARD_RAIL, defaultLanding, landingOptions, railById } from './rails'

const wasel = { id: 'app-wasel', label: ' واصل ', hidden: true }

it('finds a hidden app’s rail, and the card rail for any other id', () => {
  // The id `app-` is the bare prefix with no name after it, so it counts as no app.
  const settings = { paymentMethods: [wasel, { id: 'app-', label: 'ناقص' }] }
  expect(railById('app-wasel', settings)).toMatchObject({
    clearing: 'money:app-wasel',
    money: 'مستحقات واصل',
  })
  for (const id of [undefined, 'app-', 'app-gone']) expect(railById(id, settings)).toBe(CARD_RAIL)
})

describe('where a payout can land', () => {
  const bankAccounts = [
    { id: 'b1', name: 'الساحل', last4: '4410' },
    { id: 'b2', name: 'الواحة' },
  ]

  it('is each bank account for card money, the first by default', () => {
    const first = { value: 'bank:b1', method: 'bank', bankAccountId: 'b1', label: 'الساحل ··4410' }
    expect(landingOptions(CARD_RAIL, { bankAccounts })).toMatchObject([first, { value: 'bank:b2' }])
    expect(defaultLanding(CARD_RAIL, { bankAccounts })).toEqual(first)
  })

  it('is the drawer for an app, and the bank where no method offers an account', () => {
    // Cheque is the only payout method here and is no landing place, so the plain bank option
    // stands in.
    const settings = { paymentMethods: [{ id: 'cheque', label: 'صك' }] }
    expect(landingOptions(appRail(wasel), settings).map(({ label }) => label)).toEqual([
      'الخزينة (نقدًا)',
      'المصرف',
    ])
    expect(defaultLanding(appRail(wasel), settings).value).toBe('cash')
  })
})

it.each([
  { name: ' Fast Food 24!', used: [], id: 'app-fast-food-24' },
  { name: 'Wasel', used: ['app-wasel'], id: 'app-wasel-1' },
  { name: 'واصل', used: [], id: 'app-app-1' },
  { name: 'سريع', used: ['app-app-1'], id: 'app-app-2' },
])('gives the app "$name" the id $id', ({ name, used, id }) => {
  // An Arabic name leaves no Latin letters or digits, so its base is `app-app`, which is numbered
  // from 1 even when unused.
  expect(appMethodId(name, used)).toBe(id)
})
