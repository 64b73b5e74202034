/*
 * Runs free-text units through rounding, recognition, comparison and conversion. Known words are
 * matched by dimension and factor, so different words can be one unit; unknown ones are compared
 * by their stem. Conversion builds on both and answers null where two units share no measure.
 */
import { compatibleUnits, convert, exactQty, roundQty, sameUnit, stockUnitFor, unitLabel } from './units'

// toBe tells -0 from 0, so the speck below zero must lose its sign as well. Rows without `round`
// use roundQty.
it.each([
  { of: 'a sum that floating point blurs', value: 0.1 + 0.2, is: 0.3 },
  { of: 'a speck below zero, without its sign', value: -0.000_000_1, is: 0 },
  { of: 'what is no number', value: Number.NaN, is: 0 },
  { of: 'what is no number, however finely', value: Number.NaN, is: 0, round: exactQty },
])('rounds $of', ({ value, is, round = roundQty }) => {
  expect(round(value)).toBe(is)
})

// An article is stripped only when two letters remain, so "الغ" does not turn into the gram "غ".
// "أطراف" is offered the dozen but not "حبة", which has the same dimension and factor and would
// repeat it.
it.each([
  { word: 'بالكيلو', label: 'كيلو', stock: 'كغ', offered: ['بالكيلو', 'غرام'] },
  { word: 'اطنان', label: 'طن', stock: 'كغ', offered: ['اطنان', 'كيلو', 'غرام'] },
  { word: ' ML ', label: 'مل', stock: 'لتر', offered: ['ML', 'لتر'] },
  { word: 'دستة', label: 'دزينة', stock: 'حبة', offered: ['دستة', 'حبة'] },
  { word: 'أطراف', label: 'طرف', stock: 'حبة', offered: ['أطراف', 'دزينة'] },
  { word: 'ارغفة', label: 'رغيف', stock: 'رغيف', offered: ['ارغفة', 'دزينة'] },
  { word: 'شرايح', label: 'شريحة', stock: 'شريحة', offered: ['شرايح'] },
  { word: 'الغ', label: 'الغ', stock: 'الغ', offered: ['الغ'] },
  { word: 'constructor', label: 'constructor', stock: 'constructor', offered: ['constructor'] },
  { word: ' ', label: undefined, stock: undefined, offered: [] },
])('knows what "$word" stands for', ({ word, label, stock, offered }) => {
  expect([unitLabel(word), stockUnitFor(word), compatibleUnits(word)]).toEqual([label, stock, offered])
})

// "خبز" is unknown and "خبزة" is known, so they differ before stems are compared. "كرتون" and
// "الكرتونة" are both unknown and meet in one stem.
it.each([
  { a: 'بالكيلو', b: 'كغ', same: true },
  { a: 'طرف', b: 'قطعة', same: true },
  { a: 'دزينة', b: 'حبة', same: false },
  { a: 'غرام', b: 'مل', same: false },
  { a: 'العلبه', b: 'علبة', same: true },
  { a: 'كرتون', b: 'الكرتونة', same: true },
  { a: 'علبة', b: 'علبات', same: true },
  { a: 'خبز', b: 'خبزة', same: false },
  { a: ' ', b: undefined, same: true },
  { a: '', b: 'حبة', same: false },
])('takes "$a" and "$b" for one unit: $same', ({ a, b, same }) => {
  expect(sameUnit(a, b)).toBe(same)
})

// One piece is 1 / 12 of a dozen, rounded to six places. A blank source passes the quantity
// through, but a blank target does not, and NaN is turned away before either is looked at.
it.each([
  { qty: 1_500, from: 'غرام', to: 'كيلو', is: 1.5 },
  { qty: 1, from: 'حبة', to: 'دزينة', is: 0.083_333 },
  { qty: 3, from: '', to: 'كيلو', is: 3 },
  { qty: 3, from: 'علبة', to: 'بالعلبة', is: 3 },
  { qty: 2, from: 'كيلو', to: 'لتر', is: null },
  { qty: 3, from: 'علبة', to: 'حبة', is: null },
  { qty: 3, from: 'علبة', to: '', is: null },
  { qty: Number.NaN, from: '', to: '', is: null },
])('converts $qty from "$from" to "$to" as $is', ({ qty, from, to, is }) => {
  expect(convert(qty, from, to)).toBe(is)
})
