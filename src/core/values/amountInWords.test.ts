/*
 * Checks the Arabic wording of plain whole numbers and of money given in thousandths, from zero up
 * to counts beyond the largest scale.
 */
import { numberToArabicWords, tafqit } from './amountInWords'

// Sign and fraction are dropped before wording, so -25.9 reads as 25.
describe('numberToArabicWords', () => {
  it.each([
    [0, 'صفر'],
    [-25.9, 'خمسة وعشرون'],
    [2_500, 'ألفان وخمسمائة'],
    [3_000, 'ثلاثة آلاف'],
    [100_000, 'مائة ألف'],
    [103_000, 'مائة وثلاثة آلاف'],
    [111_000, 'مائة وأحد عشر ألفًا'],
    [1_000_000_010, 'مليار وعشرة'],
    [1e15, 'ألف تريليون'],
  ])('writes %d', (value, words) => {
    expect(numberToArabicWords(value)).toBe(words)
  })
})

// Rounding to `decimals` comes before the wording: at 0 decimals 1,250,500 becomes 1,251 dinars,
// and -400 becomes zero, which also drops the word for minus.
describe('tafqit', () => {
  it.each([
    [0, 3, 'صفر دينار'],
    [15, 3, 'خمسة عشر درهمًا'],
    [1_000, 3, 'دينار واحد'],
    [2_000, 3, 'ديناران'],
    [10_000, 3, 'عشرة دنانير'],
    [101_000, 3, 'مائة وواحد دينار'],
    [12_250, 2, 'اثنا عشر دينارًا ومائتان وخمسون درهمًا'],
    [1_250_500, 0, 'ألف ومائتان وواحد وخمسون دينارًا'],
    [12_345_678, 3, 'اثنا عشر ألفًا وثلاثمائة وخمسة وأربعون دينارًا وستمائة وثمانية وسبعون درهمًا'],
    [-5_000, 3, 'سالب خمسة دنانير'],
    [-400, 0, 'صفر دينار'],
  ])('writes %d thousandths at %d decimals', (amount, decimals, words) => {
    expect(tafqit(amount, { decimals, frame: false })).toBe(words)
  })

  it('frames the words so that nothing can be added to them', () => {
    expect(tafqit(3_000)).toBe('فقط ثلاثة دنانير لا غير')
  })
})
