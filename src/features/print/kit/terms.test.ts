/*
 * Follows typed terms through fitTerms to the counter and verdict shown for them, and checks how
 * cut text ends and how options shrink the room.
 */
import type { Paper } from '@/core/settings/documentDesign'
import { fitTerms, termsCounter, termsVerdict } from './terms'

/**
 * Has no spaces, so a cut can't move back to a word's end.
 */
const line = (length: number) => 'ا'.repeat(length)

describe('terms', () => {
  // On a4, 60 and 70 letters at 62 to a row take 1 + 2 rows; the blank line counts for nothing. On
  // a5 the three lines need 5 rows, one too many at normal size but just enough in smaller type.
  it.each<[string, Paper, string, string, string]>([
    ['fit', 'a4', `${line(60)}\n\n ${line(70)} `, '3 من 6 أسطر', 'على ورق A4 يُطبع كاملًا'],
    [
      'fit in smaller type',
      'a5',
      [50, 30, 45].map(line).join('\n'),
      '5 من 4 أسطر',
      'على ورق A5 يُطبع بخط أصغر قليلًا ليتّسع',
    ],
    ['lose their end', '58mm', line(120), '4 من 3 أسطر', 'على ورق 58مم يُختصر النص'],
    ['lose lines', '58mm', 'أ\nب\nج.\nد', '4 من 3 أسطر', 'على ورق 58مم يُطبع أول 3 أسطر فقط'],
  ])('that %s on %s', (_, paper, text, counter, verdict) => {
    const fit = fitTerms(text, paper)
    expect([termsCounter(fit), termsVerdict(fit, paper).text]).toEqual([counter, verdict])
  })

  it('end in a sign that something is missing', () => {
    expect(fitTerms('أ\nب\nج.\nد', '58mm').lines).toEqual(['أ', 'ب', 'ج …'])
    const [cut = ''] = fitTerms(line(120), '58mm').lines
    // 3 rows of 38 are 114, less 2 for the space and the sign.
    expect(cut).toBe(`${line(112)} …`)
  })

  it('have less room in large type and as points', () => {
    // 62 / 1.2 rounds down to 51, less 3 for the bullet.
    expect(fitTerms('أ', 'a4', { k: 1.2, points: true }).limit).toEqual({ rows: 6, perRow: 48 })
  })
})
