/*
 * Checks when a changed list of colours counts as one renaming, and when it is too ambiguous to
 * tell.
 */
import { renamingsOf } from './renamings'

// A renaming needs exactly one name gone and one come, wherever they stand. Coming from an empty
// list is the exception: the blank goes to the first of several new names. Names are compared in
// normalized spelling, so a mere variant is no change.
it.each([
  {
    change: 'a misspelt one',
    before: ['أرزق', 'بيج'],
    now: ['أزرق', 'بيج'],
    is: { from: 'أرزق', to: 'أزرق' },
  },
  {
    change: 'one typed in another place',
    before: ['أرزق', 'بيج'],
    now: ['بيج', 'أزرق'],
    is: { from: 'أرزق', to: 'أزرق' },
  },
  { change: 'the first ones', before: [], now: ['أزرق', 'بيج'], is: { from: '', to: 'أزرق' } },
  { change: 'the only one taken out', before: ['أزرق'], now: [], is: { from: 'أزرق', to: '' } },
  { change: 'another spelling, which is the same', before: ['ازرق'], now: ['أزرق'], is: undefined },
  { change: 'one more', before: ['أزرق'], now: ['أزرق', 'بيج'], is: undefined },
  { change: 'one less', before: ['أزرق', 'بيج'], now: ['أزرق'], is: undefined },
  { change: 'one that two came for', before: ['أرزق'], now: ['أزرق', 'بيج'], is: undefined },
  { change: 'two at once', before: ['أرزق', 'بج'], now: ['أزرق', 'بيج'], is: undefined },
])('tells the new name of a colour from $change', ({ before, now, is }) => {
  // The sizes stay equal, so only the colours can yield a renaming.
  const lists = (colours: readonly string[]) => ({ sizes: ['S'], colours })
  expect(renamingsOf(lists(before), lists(now))).toEqual({ size: undefined, colour: is })
})
