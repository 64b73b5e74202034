/*
 * Checks the rules for picking options and the bill line that a finished choice becomes. Picks are
 * built by sending taps through togglePick, as the sheet does, and read back with pickedOf. The
 * line tests then join such picks to an opening choice and pass both to dishLine with a small
 * menu, covering a chosen size, a size that is gone and a promotion.
 */
import type { MenuEntry, ModifierGroup } from '@/core/catalogue/menu'
import { pricerFor } from '@/core/catalogue/promotions'
import { aPromotion } from '@/core/catalogue/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { dishLine, groupRule, openingChoice, pickedOf, togglePick } from './dishForm'

const option = (id: string, fields = {}) => ({ id, label: id, price: 0, ...fields })

const group = (min: number, max: number): ModifierGroup => ({
  id: 'group',
  name: 'الصوص',
  min,
  max,
  options: ['a', 'b', 'c'].map((id) => option(id)),
})

// Each letter is a tap on that option. For "abac" with a max of 2: a, then a and b, then b alone
// as a is tapped off, then b and c. In "abc" the third tap finds the group full. "aa" empties even
// a required group, since togglePick does not enforce min.
it.each([
  { min: 0, max: 0, taps: 'abc', picked: 'abc', rule: 'اختياري' },
  { min: 0, max: 1, taps: 'ab', picked: 'b', rule: 'اختياري، واحد فقط' },
  { min: 1, max: 1, taps: 'aa', picked: '', rule: 'مطلوب، اختر واحدًا' },
  { min: 2, max: 2, taps: 'abc', picked: 'ab', rule: 'مطلوب، حتى 2' },
  { min: 0, max: 2, taps: 'abac', picked: 'bc', rule: 'اختياري، حتى 2' },
])(
  'leaves "$picked" of the taps $taps where $min to $max may be picked',
  ({ min, max, taps, picked, rule }) => {
    const asked = group(min, max)
    const picks = [...taps].reduce<ReturnType<typeof togglePick>>(
      (sofar, id) => togglePick(sofar, asked, id),
      [],
    )
    expect(pickedOf(asked, picks)).toEqual([...picked])
    expect(groupRule(asked)).toBe(rule)
  },
)

it('counts no pick of an option that has left the menu', () => {
  // The lost option must not take up a place. Counting it would make two of two and refuse b;
  // without it there is one, and b goes in.
  const picks = [{ groupId: 'group', optionIds: ['gone', 'a'] }]
  expect(pickedOf(group(0, 2), togglePick(picks, group(0, 2), 'b'))).toEqual(['a', 'b'])
})

describe('dishLine', () => {
  const pricer = pricerFor(undefined, undefined, '2026-03-01', 3)
  const base = aProduct({ id: 'dish', name: 'بيتزا', salePrice: 4_000 })
  // One option adds a product from the catalogue and the other leaves an ingredient out, so a line
  // with both shows how each kind is treated.
  const extra: ModifierGroup = {
    id: 'extras',
    name: 'الإضافات',
    min: 0,
    max: 0,
    options: [
      option('cheese', { price: 1_500, productId: 'cheese', qty: 2 }),
      option('بلا بصل', { omit: 'onion' }),
    ],
  }
  const sourcesWith = (sizes: MenuEntry['sizes']) => ({
    catalog: [
      base,
      aProduct({ id: 'large', name: 'بيتزا كبيرة', salePrice: 6_000, costPrice: 2_500 }),
      aProduct({ id: 'cheese', costPrice: 400 }),
    ],
    menu: [{ id: 'dish', groups: ['extras'], sizes }],
    groups: [extra],
    stations: [{ id: 'oven', name: 'الفرن', categoryIds: [] }],
  })

  it('sells the chosen size, with the cost of what is added', () => {
    const sources = sourcesWith([
      { label: 'عادي', productId: 'dish' },
      { label: 'كبير', productId: 'large' },
    ])
    // The opening choice would take the first size; the large one replaces it, as a tap on the
    // size does. The quantity 2.6 becomes 3.
    const choice = { ...openingChoice(base, 2.6, sources), productId: 'large', note: ' للطفل ' }
    const picks = togglePick(togglePick([], extra, 'بلا بصل'), extra, 'cheese')
    // What is left out joins the name, but the cheese does not. Its cost stays apart from the
    // dish's 2_500, in addCosts, and is that of a single piece: 400, although the option uses 2.
    expect(dishLine({ ...choice, picks }, sources, pricer)).toMatchObject({
      productId: 'large',
      baseId: 'dish',
      name: 'بيتزا كبيرة، بلا بصل',
      qty: 3,
      unitPrice: 6_000,
      cost: 2_500,
      note: 'للطفل',
      station: 'oven',
      addCosts: { cheese: 400 },
    })
  })

  it('sells the dish itself where its sizes are gone', () => {
    // The only size points to a product that is not in the catalogue, so none is offered and
    // openingChoice falls back on the dish's own id.
    const sources = sourcesWith([{ label: 'كبير', productId: 'deleted' }])
    const line = dishLine(openingChoice(base, undefined, sources), sources, pricer)
    expect(line).toEqual({
      productId: 'dish',
      name: 'بيتزا',
      qty: 1,
      unitPrice: 4_000,
      cost: 2_000,
      station: 'oven',
    })
  })
  it('costs what a running promotion leaves of its price, and its add-ons cost the same as ever', () => {
    const sources = sourcesWith([])
    // The promotion takes 800 off the dish's 4_000. The cheese keeps its menu price of 1_500,
    // because dishLine asks the pricer about the dish alone.
    const reduced = pricerFor([aPromotion()], undefined, '2024-05-10', 3)
    const picks = togglePick([], extra, 'cheese')
    const line = dishLine({ ...openingChoice(base, undefined, sources), picks }, sources, reduced)
    expect(line).toMatchObject({ unitPrice: 3_200, options: [{ label: 'cheese', price: 1_500 }] })
  })
})
