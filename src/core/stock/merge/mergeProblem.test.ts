/*
 * Runs `mergeProblem` against small sets of books and checks the sentence it answers with. The
 * table case merges one product into another, and each row replaces only the lists that matter to
 * it, so a row's answer comes from that difference alone. The last test covers what is asked
 * before the rest: identical ids, then a closed period. Sentences are mostly matched by a
 * fragment, which leaves the wording around it free to change.
 */
import { aStyle } from '@/core/catalogue/testing/fixtures'
import { anOrder } from '@/core/food/testing/fixtures'
import { aMenuEntry, aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { mergeProblem } from './mergeProblem'
import type { MergeBooks } from './mergeRecord'

const kept = aProduct({ id: 'kept', name: 'شاي' })
const dropped = aProduct({ id: 'dropped', name: 'شاي أخضر' })
/**
 * Made to order from 1 of a single ingredient. Products made this way can be chained, as in the
 * row where `kept` needs `cake` and `cake` needs `dropped`.
 */
const cake = (id: string, ingredient: string) =>
  aProduct({ id, name: id, trackStock: false, recipe: aRecipe({ [ingredient]: 1 }) })

/**
 * Has no `productId`, so by itself it names neither product. Each row adds the field that makes it
 * count.
 */
const line = { name: '', qty: 1, unitPrice: 1, station: '', round: 1, addedAt: '2024-05-07T10:00:00.000Z' }
const orderOf = (fields: object) => ({
  orders: [anOrder({ number: '7', lines: { a: { ...line, ...fields } } })],
})
/**
 * Each product id doubles as its size, so the variants of one style differ from each other.
 */
const variantOf = (id: string, ...products: string[]) =>
  aStyle({ id, name: id, variants: products.map((productId) => ({ productId, size: productId })) })

type Case = {
  readonly why: string
  readonly books?: MergeBooks
  readonly hasNumbers?: boolean
  /**
   * Part of the expected sentence, or null where the merge may go ahead.
   */
  readonly problem: string | null
}

it.each<Case>([
  { why: 'nothing stands against it', problem: null },
  { why: 'a list still loads', books: { invoices: undefined }, problem: 'لم تكتمل قراءة الأصناف' },
  { why: 'one is gone', books: { catalog: [kept] }, problem: 'لم يعد موجودًا' },
  {
    why: 'the one is made of the other',
    books: { catalog: [{ ...kept, recipe: aRecipe({ dropped: 1 }) }, dropped] },
    problem: '«شاي أخضر» من مكونات «شاي»',
  },
  {
    why: 'the recipes would turn round',
    books: {
      catalog: [
        { ...kept, trackStock: false, recipe: aRecipe({ cake: 1 }) },
        dropped,
        cake('cake', 'dropped'),
      ],
    },
    problem: 'ستدور المكونات في حلقة',
  },
  {
    why: 'only one has serial numbers',
    books: { catalog: [kept, { ...dropped, serialized: true }] },
    problem: '«شاي أخضر» يُباع برقم تسلسلي و«شاي» لا يُباع به',
  },
  {
    why: 'only one had serial numbers, when the business still wrote them',
    books: { catalog: [kept, { ...dropped, serialized: true }] },
    hasNumbers: false,
    problem: null,
  },
  {
    why: 'they are two sizes',
    books: { styles: [variantOf('ثوب', 'kept', 'dropped')] },
    problem: 'من الموديل «ثوب»',
  },
  {
    why: 'they are of two styles',
    books: { styles: [variantOf('ثوب', 'kept'), variantOf('قميص', 'dropped')] },
    problem: 'من موديلين مختلفين، «قميص» و«ثوب»',
  },
  { why: 'only one is of a style', books: { styles: [variantOf('ثوب', 'dropped')] }, problem: null },
  {
    why: 'they are two sizes of a dish that is gone',
    books: {
      menu: [
        aMenuEntry({
          id: 'gone',
          sizes: ['kept', 'dropped'].map((productId) => ({ label: productId, productId })),
        }),
      ],
    },
    problem: 'حجمان مختلفان من صنف واحد في المنيو.',
  },
  {
    why: 'both have settings in the menu, and the one that goes has sizes',
    books: {
      menu: [
        aMenuEntry({ id: 'kept' }),
        aMenuEntry({ id: 'dropped', sizes: [{ label: '', productId: 'x' }] }),
      ],
    },
    problem: 'لـ«شاي أخضر» أحجام في المنيو',
  },
  {
    why: 'an open order asks for it as an option',
    books: orderOf({ options: [{ label: '', price: 0, productId: 'dropped' }] }),
    problem: 'في الطلب المفتوح رقم 7',
  },
  { why: 'an open order asks for the one that stays', books: orderOf({ productId: 'kept' }), problem: null },
  {
    why: 'an open order had asked for it',
    books: orderOf({ productId: 'dropped', void: { at: '', reason: '', made: false } }),
    problem: null,
  },
])('answers where $why', ({ books, hasNumbers = true, problem }) => {
  // The row's books are spread last, so `{ invoices: undefined }` overwrites the empty list and
  // stands for one that hasn't loaded. An empty list counts as loaded.
  const all = {
    catalog: [kept, dropped],
    stockMoves: [],
    purchases: [],
    invoices: [],
    recurring: [],
    ...books,
  }
  // The order of the ids matters: `kept` stays and `dropped` goes. Several rows give a different
  // answer the other way round, such as the open order, which only blocks the product that goes.
  const answer = mergeProblem(all, 'kept', 'dropped', { today: '2024-05-07', hasNumbers })
  if (problem) expect(answer).toContain(problem)
  else expect(answer).toBeNull()
})

it('refuses a product with itself before anything else, and any merge in a closed period', () => {
  const today = '2024-05-07'
  // With no books at all, the next check would answer that the lists are still loading. Getting
  // this sentence instead proves that the ids are compared first.
  expect(mergeProblem({}, 'kept', 'kept', { today, hasNumbers: true })).toBe('اختر صنفين مختلفين للدمج.')
  const books = { catalog: [kept, dropped], stockMoves: [], purchases: [], invoices: [], recurring: [] }
  // Closed through today itself, so the last closed day counts as closed too.
  const terms = { today, closedThrough: today, hasNumbers: true }
  expect(mergeProblem(books, 'kept', 'dropped', terms)).toContain('الدفاتر مقفلة')
})
