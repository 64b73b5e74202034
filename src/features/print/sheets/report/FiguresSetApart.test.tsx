/*
 * Checks which runs of a text land in a span of their own, and that taking the tags away gives
 * back the same text, so that splitting loses neither a letter nor a space.
 */
import { markupOf } from '@/features/print/page/markup'
import { FiguresSetApart } from './FiguresSetApart'

it.each([
  ['1,250.500 و12.5%', ['1,250.500', '12.5%']],
  ['2025-01-03', ['2025-01-03']],
  ['-5.5 د.ل', ['-5.5']],
  ['فاتورة #INV-7، راجع R-6 (A/2025-12)', ['#INV-7', 'R-6', 'A/2025-12']],
  ['جوال Galaxy A15 Blue 128GB عدد 2', ['Galaxy A15 Blue 128GB', '2']],
  ['بلا أرقام', []],
])('sets the figures of "%s" apart, and changes no letter', (text, figures) => {
  const markup = markupOf(<FiguresSetApart text={text} />)
  expect(Array.from(markup.matchAll(/<span[^>]*>([^<]*)<\/span>/g), ([, figure]) => figure)).toEqual(figures)
  expect(markup.replace(/<[^>]*>/g, '')).toBe(text)
})
