/*
 * Checks how a supplier's foreign debt shrinks through payments in its own currency and through
 * spare dinars, and what exchange difference remains. The amounts are whole thousandths, so
 * 1,000,000 is 1,000 dollars or dinars. Most cases start from one bill of 1,000 dollars at 4.85,
 * booked at 4,850 dinars. The later tests take the steps singly: what a bill says was paid, what
 * one payment clears, and how leftover book values are shared out.
 */
import fc from 'fast-check'
import { anExpense } from '@/core/money/testing/fixtures'
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { foreignFace, foreignPayables, fxResidues, settleForeign, splitResidue } from './foreignPayables'

const supplierId = 'supplier-1'
const inDollars = aPurchase({
  supplierId,
  currency: 'USD',
  rate: 4.85,
  owedForeign: 1_000_000,
  goodsTotal: 4_850_000,
})

describe('foreignPayables', () => {
  // 400 dollars bought at 4.9 cost 1,960 dinars but clear only 1,940 of the bill at 4.85. The
  // entry of 20 makes up for that, so 600 dollars stay booked at 2,910.
  const dollarsPaid = anExpense({ supplierId, currency: 'USD', amountForeign: 400_000, amount: 1_960_000 })
  const difference = aPartyEntry({ party: 'supplier', kind: 'fx', currency: 'USD', amount: 20_000 })

  // Only dinars beyond the home debt reach the dollars. 1,000 spare dinars pay 600,000 × 1,000,000
  // / 2,910,000 = 206,185.6, rounded to whole cents as 206,190, which leaves 393,810 as an
  // estimate. Enough for all closes the position.
  it.each([
    { dinars: 'none', paid: 0, homeDebt: 0, stands: [{ owed: 600_000, booked: 2_910_000 }] },
    {
      dinars: 'no more than the debt at home',
      paid: 900_000,
      homeDebt: 900_000,
      stands: [{ owed: 600_000, booked: 2_910_000 }],
    },
    {
      dinars: '1,000 to spare',
      paid: 1_000_000,
      homeDebt: 0,
      stands: [{ owed: 393_810, booked: 1_910_000, estimated: true }],
    },
    {
      dinars: 'none, and goods were sent back for 1,000',
      paid: 0,
      homeDebt: -1_000_000,
      stands: [{ owed: 393_810, booked: 1_910_000, estimated: true }],
    },
    { dinars: 'enough for all', paid: 3_000_000, homeDebt: 0, stands: undefined },
  ])('leaves of 1,000 dollars, 400 paid, when the dinars paid are $dinars', ({ paid, homeDebt, stands }) => {
    const purchases = [inDollars, aPurchase({ supplierId, goodsTotal: homeDebt })]
    const payables = foreignPayables(
      purchases,
      [difference],
      [dollarsPaid, anExpense({ supplierId, amount: paid })],
    )
    // A supplier with nothing open is absent from the map, not present with an empty list.
    expect(payables.get(supplierId)).toEqual(stands?.map((position) => ({ currency: 'USD', ...position })))
  })

  it('spends spare dinars on the currencies in the order of their codes', () => {
    const inEuros = aPartyEntry({
      party: 'supplier',
      kind: 'bill',
      currency: 'EUR',
      amountForeign: 10_000,
      amount: 55_000,
    })
    // The 55 dinars match what the euros are booked at, and EUR comes before USD, so the euros
    // vanish and the dollars stay untouched.
    const payables = foreignPayables([inDollars], [inEuros], [anExpense({ supplierId, amount: 55_000 })])
    expect(payables.get(supplierId)).toEqual([{ currency: 'USD', owed: 1_000_000, booked: 4_850_000 }])
  })
})

// A stored amount is taken as it is. Otherwise 1,000,000 / 4.85 is rounded to cents and marked as
// estimated; a rate of zero gives nothing paid instead of a division by zero.
it.each([
  {
    purchase: 'that stored it',
    fields: { paid: 1_000_000, paidForeign: 200_000 },
    paid: 200_000,
    estimated: false,
  },
  { purchase: 'that did not', fields: { paid: 1_000_000 }, paid: 206_190, estimated: true },
  { purchase: 'without a rate', fields: { paid: 1_000_000, rate: 0 }, paid: 0, estimated: false },
])('knows the dollars paid with a purchase $purchase', ({ fields, paid, estimated }) => {
  expect(foreignFace({ ...inDollars, ...fields })).toEqual({ owed: 1_000_000, paid, estimated })
})

// Paying all clears the exact book value, even the odd 480,001. Paying 150 on a debt of 100 at 5
// costs 750 dinars: 250 are for the surplus, and 500 - 480 leaves a difference of 20.
it.each([
  {
    paying: 'part, dearer',
    debt: { owed: 1_000_000, booked: 4_850_000 },
    paid: 400_000,
    rate: 4.9,
    relieved: 1_940_000,
    fx: 20_000,
  },
  {
    paying: 'all, cheaper',
    debt: { owed: 100_000, booked: 480_001 },
    paid: 100_000,
    rate: 4.7,
    relieved: 480_001,
    fx: -10_001,
  },
  {
    paying: 'more than all',
    debt: { owed: 100_000, booked: 480_000 },
    paid: 150_000,
    rate: 5,
    relieved: 480_000,
    fx: 20_000,
  },
  { paying: 'ahead', debt: { owed: -50_000, booked: -250_000 }, paid: 100_000, rate: 5, relieved: 0, fx: 0 },
])('settles a debt by paying $paying', ({ debt, paid, rate, relieved, fx }) => {
  expect(settleForeign(debt, paid, rate, 3)).toEqual({ relieved, fx })
})

describe('residues', () => {
  // The lira are still owed, so they are no residue. The others weigh 30 and 10, so 20 splits into
  // 15 and 5, each signed against its book value.
  it('are cleared in proportion, each in its own direction', () => {
    const residues = fxResidues([
      { currency: 'USD', owed: 0, booked: 30_000 },
      { currency: 'TRY', owed: 5_000, booked: 700 },
      { currency: 'EUR', owed: 0, booked: -10_000 },
    ])
    expect(splitResidue(residues, 20_000, 3)).toEqual([
      { currency: 'USD', amount: -15_000 },
      { currency: 'EUR', amount: 5_000 },
    ])
  })

  it('share out exactly the amount that was typed', () => {
    // Sizes start at 1 because a total of zero would give no pieces at all, whatever the amount.
    const residue = fc.record({ currency: fc.constant('USD'), amount: fc.integer({ min: 1, max: 1e7 }) })
    fc.assert(
      fc.property(
        fc.array(residue, { minLength: 1 }),
        fc.nat(1e7),
        fc.nat(3),
        (residues, amount, decimals) => {
          // Holds however coarsely the shares are rounded, because no piece exceeds what remains
          // and the last one takes the rest.
          expect(sumOf(splitResidue(residues, amount, decimals), (piece) => Math.abs(piece.amount))).toBe(
            amount,
          )
        },
      ),
    )
  })
})
