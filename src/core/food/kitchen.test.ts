/*
 * Checks how dishes find their station, how a combo is split and scaled, and which channels are
 * offered and under what words. The station cases share one list, in which the order matters,
 * since both the category match and the last resort take the first station that fits. The combo
 * case builds on it, because each part is routed by the same rule.
 */
import { aMenuEntry, aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { channelLabel, comboParts, counterChannels, DEFAULT_STATION, stationFor, stationsOf } from './kitchen'

/**
 * Two stations list drinks, so a dish's own choice (juice) and the first match by category (bar)
 * give different answers.
 */
const stations = [
  { id: 'grill', name: 'الشواية', categoryIds: [] },
  { id: 'bar', name: 'البار', categoryIds: ['drinks'] },
  { id: 'juice', name: 'العصائر', categoryIds: ['drinks'] },
]

it.each([
  { dish: 'with a station of its own', categoryId: 'drinks', station: 'juice', goesTo: 'juice' },
  { dish: 'whose station was deleted', categoryId: 'drinks', station: 'deleted', goesTo: 'bar' },
  { dish: 'that no station asks for', categoryId: undefined, station: undefined, goesTo: 'grill' },
])('sends a dish $dish to the $goesTo', ({ categoryId, station, goesTo }) => {
  expect(stationFor({ categoryId }, { station }, stations)).toBe(goesTo)
})

it('has one kitchen until a station is named', () => {
  // A station with an empty name is dropped, which leaves none, and the default takes over.
  expect(stationsOf({ restaurant: { stations: [{ id: 'bar', name: '', categoryIds: [] }] } })).toEqual([
    DEFAULT_STATION,
  ])
  expect(stationFor(undefined, undefined, [])).toBe('main')
})

it('splits a combo into its parts, but not a dish into its ingredients', () => {
  const burger = aProduct({ id: 'burger', trackStock: false, recipe: aRecipe({ meat: 1 }) })
  const catalog = [
    burger,
    aProduct({ id: 'meat' }),
    aProduct({ id: 'cola', name: 'كولا', categoryId: 'drinks' }),
  ]
  const kitchen = { catalog, menu: [aMenuEntry({ id: 'burger', kitchenName: ' برغر ' })], stations }
  // The recipe yields 2 and 3 are ordered: 2 / 2 × 3 = 3 burgers and 4 / 2 × 3 = 6 colas. The part
  // that isn't in the catalogue is left out.
  expect(
    comboParts({ recipe: aRecipe({ burger: 2, cola: 4, deleted: 1 }, { yields: 2 }) }, 3, kitchen),
  ).toEqual([
    { productId: 'burger', name: 'برغر', qty: 3, station: 'grill' },
    { productId: 'cola', name: 'كولا', qty: 6, station: 'bar' },
  ])
  expect(comboParts(burger, 1, kitchen)).toEqual([])
})

describe('channels of a bakery', () => {
  const words = { dineIn: 'في المخبز', dineInNeedsTables: true }

  // The word constructor is a property that every plain object inherits, so it shows that an
  // unknown channel gets an empty label.
  it.each([
    { channel: 'dinein', appName: undefined, label: 'في المخبز' },
    { channel: 'app', appName: 'سريع', label: 'سريع' },
    { channel: 'app', appName: undefined, label: 'تطبيق توصيل' },
    { channel: 'constructor', appName: undefined, label: '' },
  ])('word $channel as "$label"', ({ channel, appName, label }) => {
    expect(channelLabel(channel, appName, words)).toBe(label)
  })

  it('include eating in only where there are tables', () => {
    expect(counterChannels(words).map(({ id }) => id)).toEqual(['takeaway'])
    expect(counterChannels(words, { tables: true }).map(({ id }) => id)).toEqual(['takeaway', 'dinein'])
  })
})
