/*
 * Checks what is wrong with a group as its form hands it over, and what is stored of one. The
 * helpers build a valid group, so that each case spells out only the fields that matter to it.
 */
import { aProduct } from '@/core/stock/testing/fixtures'
import { cleanGroup, type GroupInput, groupProblem } from './modifierGroup'

const catalog = [aProduct({ id: 'cheese' }), aProduct({ id: 'onion' })]

/**
 * A `max` of 0 means no limit, so `min` may be above it.
 */
const aGroup = (fields: Partial<GroupInput> = {}): GroupInput => ({
  name: 'الإضافات',
  min: 0,
  max: 0,
  options: [{ label: 'حار', price: 0 }],
  ...fields,
})

const withOption = (fields: object) => aGroup({ options: [{ label: 'جبنة', price: 0, ...fields }] })

// The order of the checks matters where a group breaks two rules: with `min` 2 and `max` 1 it also
// asks for more than its one option, but the limits are compared first. An option without a label
// does not count towards what can be picked. NaN is refused as a price because it is not at least
// 0.
it.each([
  { group: aGroup({ min: 1 }), problem: null },
  { group: aGroup({ name: ' ' }), problem: 'اكتب اسم المجموعة (الإضافات، الصوص، المشروب).' },
  { group: aGroup({ options: [{ label: ' ' }] }), problem: 'أضف اختيارًا واحدًا على الأقل.' },
  { group: aGroup({ min: -1 }), problem: 'لا يمكن أن يكون العدد سالبًا.' },
  { group: aGroup({ min: 2, max: 1 }), problem: 'الحد الأدنى أكبر من الحد الأقصى.' },
  {
    group: aGroup({ min: 2, options: [{ label: 'حار', price: 0 }, { label: '' }] }),
    problem: 'المطلوب أكثر من الاختيارات الموجودة.',
  },
  { group: withOption({ productId: 'gone' }), problem: '«جبنة» مربوط بصنف لم يعد موجودًا.' },
  { group: withOption({ omit: 'gone' }), problem: '«جبنة» مربوط بمكوّن لم يعد موجودًا.' },
  {
    group: withOption({ productId: 'cheese', omit: 'onion' }),
    problem: '«جبنة» إما إضافة وإما «بدون»، لا الاثنان معًا.',
  },
  { group: withOption({ price: Number.NaN }), problem: 'لا يمكن أن يكون سعر «جبنة» سالبًا.' },
])('says of a group: $problem', ({ group, problem }) => {
  expect(groupProblem(group, catalog)).toBe(problem)
})

it('stores no price of what is left out, and no quantity without a product', () => {
  const options = [
    { id: 'a', label: ' بدون بصل ', price: 500, omit: 'onion', qty: 2 },
    { id: 'b', label: 'جبنة', price: 1_000, productId: 'cheese', qty: 1 },
    { id: 'c', label: 'جبنتان', price: 1_500.4, productId: 'cheese', qty: 2 },
    { id: 'd', label: 'حار', price: 0, qty: 3 },
    { label: ' ', price: 5 },
  ]
  // The strict comparison also fails on a key that holds undefined, so `qty` and `productId` must
  // be truly absent. A quantity of 1 is left out as the default, 1.9 is cut to 1, and 1,500.4 is
  // rounded to 1,500.
  expect(cleanGroup(aGroup({ name: ' الصوص ', min: 1.9, options }))).toStrictEqual({
    name: 'الصوص',
    min: 1,
    max: 0,
    options: [
      { id: 'a', label: 'بدون بصل', price: 0, omit: 'onion' },
      { id: 'b', label: 'جبنة', price: 1_000, productId: 'cheese' },
      { id: 'c', label: 'جبنتان', price: 1_500, productId: 'cheese', qty: 2 },
      { id: 'd', label: 'حار', price: 0 },
    ],
  })
})
