/*
 * Takes product ids through deleteImpact, deleteSummary and deleteWarnings in that order, and
 * checks the totals and the Arabic sentences that come out. The cases about rice, oil and the
 * dishes share one set of books, in which rice is named in every kind of list and the other
 * products in fewer. The last two cases go without it: one brings a small catalogue of its own,
 * the other a summary written by hand.
 */
import { anInvoice } from '@/core/sales/testing/fixtures'
import {
  aMenuEntry,
  aModifierGroup,
  aModifierOption,
  aProduct,
  aPurchase,
  aRecipe,
} from '@/core/stock/testing/fixtures'
import { deleteImpact, deleteSummary, deleteWarnings } from './deleteImpact'
import { aPromotion, aStyle } from './testing/fixtures'

const line = (productId: string) => ({ productId, name: 'صنف', qty: 1, unitPrice: 1_000 })

/**
 * Rice stands once in each of the five linking lists, hence 5 links; the price list names it under
 * both `prices` and `packPrices` and still counts once. Oil is not tracked, so its 9 must not show
 * up as stock.
 */
const BOOKS = {
  catalog: [
    aProduct({ id: 'rice', stock: 4 }),
    aProduct({ id: 'oil', trackStock: false, stock: 9 }),
    aProduct({ id: 'plain', stock: 0 }),
    aProduct({ id: 'soup', name: 'حساء', recipe: aRecipe({ rice: 1, oil: 1 }) }),
    aProduct({ id: 'cake', name: 'كعك', recipe: aRecipe({ oil: 1 }) }),
  ],
  invoices: [
    anInvoice({ id: '1', items: [line('rice'), line('rice')] }),
    anInvoice({ id: '2', items: [line('rice'), line('oil')] }),
  ],
  purchases: [aPurchase({ items: [] })],
  menu: [aMenuEntry({ sizes: [{ label: 'كبير', productId: 'rice' }] })],
  modifierGroups: [aModifierGroup({ options: [aModifierOption({ productId: 'rice' })] })],
  styles: [aStyle({ variants: [{ productId: 'rice' }] })],
  promotions: [aPromotion({ scope: { productIds: ['rice'] } })],
  priceLists: [
    { id: 'l', name: 'جملة', kind: 'group', prices: { rice: 0 }, packPrices: { rice: { علبة: 1 } } } as const,
  ],
}

const summaryOf = (...ids: string[]) => deleteSummary(deleteImpact(ids, BOOKS))

// Rice is in two invoices and oil in one, which makes 3 although there are only two invoices. The
// id 'gone' is not in the catalogue and adds nothing.
it('counts a document once for each product, and a recipe that stays once for all', () => {
  expect(summaryOf('gone', 'rice', 'oil')).toMatchObject({
    withStock: 1,
    units: 4,
    documents: 3,
    recipes: [{ id: 'soup' }, { id: 'cake' }],
    links: 5,
  })
  // Soup and cake are made of oil, but both are deleted with it, so no recipe is left to change.
  expect(summaryOf('oil', 'soup', 'cake').recipes).toEqual([])
})

it('warns of nothing where nothing is touched', () => {
  expect(deleteWarnings(summaryOf('plain'), true)).toEqual([])
  // With no books at all the product is not found and the summary adds up an empty list.
  expect(deleteWarnings(deleteSummary(deleteImpact(['plain'], {})), true)).toEqual([])
})

it('speaks of one product or of several', () => {
  // `single` is handed over separately and is not worked out from the number of ids.
  const texts = (single: boolean, ...ids: string[]) =>
    deleteWarnings(summaryOf(...ids), single).map(({ text }) => text)
  expect(texts(true, 'rice')).toEqual([
    'في المخزون منه 4. تُخرج من المخزون كتسوية بتكلفتها، فيبقى الدفتر مطابقًا للرف.',
    'مذكور في مستندين (فواتير ووارد). تبقى كما هي بالاسم والسعر، ولا يتغيّر فيها شيء.',
    'يدخل في مكونات «حساء». يُرفع منها.',
    'مربوط بقوائم أخرى (القائمة، الإضافات، الموديلات، العروض، قوائم الأسعار): يُفكّ الربط فقط.',
  ])
  // The stock sentence speaks of one product although two are deleted, since only rice has stock.
  // The slice leaves out the sentence on links.
  expect(texts(false, 'rice', 'oil').slice(0, 3)).toEqual([
    'في المخزون كمية من صنف واحد (4 في المجموع). تُخرج كتسوية بتكلفتها، فيبقى الدفتر مطابقًا للرف.',
    'مذكورة في 3 مستندات (فواتير ووارد). تبقى كما هي بالاسم والسعر، ولا يتغيّر فيها شيء.',
    'تدخل في مكونات «حساء»، «كعك». تُرفع منها.',
  ])
})

it('says of an oversold product that some are missing', () => {
  const catalog = [aProduct({ id: 'short', stock: -2 })]
  // A stock of -2 counts as stock too, and the sentence gives it without its sign.
  const [warning] = deleteWarnings(deleteSummary(deleteImpact(['short'], { catalog })), true)
  expect(warning?.text).toMatch(/^خرج منه 2 أكثر مما كان/)
})

it('names the first three recipes and counts the rest', () => {
  const recipes = ['أ', 'ب', 'ج', 'د', 'ه'].map((name) => aProduct({ name }))
  // With all the other counts at 0, the sentence on recipes comes first.
  const [warning] = deleteWarnings({ withStock: 0, units: 0, documents: 0, links: 0, recipes }, true)
  expect(warning?.text).toBe('يدخل في مكونات «أ»، «ب»، «ج» و2 غيرها. يُرفع منها.')
})
