/*
 * Pins the colour rules of the ink module to worked values: which fill replaces an unreadable one,
 * which text goes on a fill, and which settings are refused.
 */
import { chosenColour, INK, onFill, PAPER, pale, readableFill, readableOnPaper } from './ink'

describe('colours on paper', () => {
  it.each([
    ['#777777', '#6d6d6d', 'one step darker, so that white reads on it'],
    ['#7f7f7f', '#898989', 'one step lighter, so that ink does'],
    ['#ff0000', '#ff3d3d', 'three steps lighter'],
    ['#2f9e6a', '#2f9e6a', 'as it is, for ink reads on it'],
  ])('%s becomes %s: %s', (colour, fill) => {
    expect(readableFill(colour)).toBe(fill)
  })

  it('carry the text that reads best, and are text themselves only where they can be read', () => {
    // Red has a contrast of about 4.0 with white and 4.2 with ink, so ink wins although neither
    // reaches 4.5.
    expect([onFill('#ffffff'), onFill(INK), onFill('#ff0000')]).toEqual([INK, PAPER, INK])
    expect([readableOnPaper('#c0392b'), readableOnPaper('#2f9e6a')]).toEqual([true, false])
    // Hex 12 is 18, and halfway to 255 is 136.5, rounded up to 137 or hex 89.
    expect([pale('#123456', 0.5), pale('red', 0.5)]).toEqual(['#899aab', 'red'])
  })

  it('are not taken from a setting that holds more than a colour', () => {
    expect(chosenColour('#0b6e4f')).toBe('#0b6e4f')
    expect(chosenColour('#000;background:url(//x)')).toBeUndefined()
  })
})
