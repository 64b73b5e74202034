/*
 * Runs free Arabic and Latin text through the readers of sizes, colours and styles. The parsers
 * turn it into clean lists; the finders pick from sizes, colours, products or styles that are
 * already known, and give nothing where the text is vague.
 */
import { aStyle } from '@/core/catalogue/testing/fixtures'
import { COLOUR_SUGGESTIONS } from './styles'
import { colourIn, narrowBySize, parseColours, parseSizes, sizeIn, stylesMatching } from './variantText'

// "36 to 41 زوجية" steps by 2: floor(5 / 2) + 1 = 3 sizes. "1-100" spans 99, more than the widest
// range of 60, so it stays one piece, as does "L-S", which runs backwards.
it.each([
  ['مقاسات من 38 إلى 41', ['38', '39', '40', '41']],
  ['36 to 41 زوجية', ['36', '38', '40']],
  ['xl-xxxl', ['XL', 'XXL', '3XL']],
  ['1-100', ['1-100']],
  ['L-S', ['L-S']],
  ['من 44 إلى 36', ['44', '36']],
  ['44 - 36', ['44', '36']],
  ['38 ل 44 و 46', ['38', '44', '46']],
  ['نمرة ٣٨/٤٠', ['38', '40']],
  ['S، m, M وL و XL', ['S', 'M', 'L', 'XL']],
  ['صغير، وسط وكبير', ['صغير', 'وسط', 'كبير']],
  ['120 × 170، ٢ × 3×1.5 160x 230', ['120×170', '2×3×1.5', '160x230']],
  ['1/2 و3/4، 1، 1 1/4 ٢ ١/٢', ['1/2', '3/4', '1', '1 1/4', '2 1/2']],
  [undefined, []],
])('reads the sizes of %p', (text, sizes) => {
  expect(parseSizes(text)).toEqual(sizes)
})

describe('parseColours', () => {
  it.each([
    ['أسود، أبيض وكحلي', ['أسود', 'أبيض', 'كحلي']],
    ['ألوان أحمر، احمر', ['أحمر']],
    ['أزرق فاتح / بيج', ['أزرق فاتح', 'بيج']],
  ])('reads %p', (text, colours) => {
    expect(parseColours(text)).toEqual(colours)
  })

  // A suggestion that begins with "و" loses that letter here unless `AND` makes an exception of
  // it.
  it.each(['، ', ' و'])('reads back every suggested colour when joined by %p', (joint) => {
    expect(parseColours(COLOUR_SUGGESTIONS.join(joint))).toEqual(COLOUR_SUGGESTIONS)
  })
})

// Sizes are compared as whole tokens: 142 does not name 42, and "1/2" does not name the "1" that
// is listed before it.
it.each([
  { text: 'البلوزة الزرقاء مقاس xl', size: 'XL', colour: 'أزرق' },
  { text: 'الكحلي الغامق ٤٢', size: '42', colour: 'كحلي غامق' },
  { text: 'قميص slim 142', size: null, colour: null },
  { text: 'صمام 1/2', size: '1/2', colour: null },
])('finds the size and colour of "$text"', ({ text, size, colour }) => {
  expect(sizeIn(text, ['S', 'L', 'XL', '42', '1', '1/2'])).toBe(size)
  expect(colourIn(text, ['أسود', 'أزرق', 'كحلي غامق'])).toBe(colour)
})

// Two names end in size 44, so neither is picked. The last name has no "مقاس", so it cannot make
// 42 ambiguous.
it.each([
  { text: 'قميص 42', name: 'قميص، مقاس ٤٢' },
  { text: 'قميص 44', name: undefined },
  { text: 'قميص', name: undefined },
])('narrows "$text" only to a single product', ({ text, name }) => {
  const names = ['قميص، مقاس ٤٢', 'قميص أبيض، مقاس 44', 'قميص أسود، مقاس 44', 'قميص 42']
  expect(
    narrowBySize(
      names.map((each) => ({ name: each })),
      text,
    )?.name,
  ).toBe(name)
})

// "من" is too short to count as a word. With no words left the answer must be empty, since `every`
// over an empty list would let each style through.
it.each([
  { text: 'بنطال جينز', names: ['بنطال جينز'] },
  { text: 'جينز', names: ['بنطال جينز', 'بنطال جينز واسع'] },
  { text: 'الواسع من البنطال', names: ['بنطال جينز واسع'] },
  { text: 'من', names: [] },
  { text: ' ', names: [] },
])('finds the styles that "$text" names best', ({ text, names }) => {
  const styles = ['بنطال جينز', 'بنطال جينز واسع'].map((name) => aStyle({ name }))
  expect(stylesMatching(styles, text).map(({ name }) => name)).toEqual(names)
})
