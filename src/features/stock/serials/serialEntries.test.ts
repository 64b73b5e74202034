/*
 * Checks on plain rows, with neither camera nor store, that a scanned number is compared in its
 * normalized form with the typed rows and the registered units, and which row takes it.
 */
import { aSerialUnit } from '@/core/stock/testing/fixtures'
import { scannedNumberProblem, withNumber } from './serialEntries'

it.each([
  { code: 'AB-12 34', problem: null },
  { code: 'AB', problem: 'الرقم قصير جدًا، تأكّد منه.' },
  { code: 'one-1111', problem: 'الرقم ONE1111 مكتوب من قبل في هذه الفاتورة.' },
  { code: 'two-2222', problem: 'الرقم TWO2222 مكتوب من قبل في هذه الفاتورة.' },
  { code: 'old-3333', problem: 'الرقم OLD3333 مسجّل من قبل.' },
])('answers the scanned number $code with $problem', ({ code, problem }) => {
  // The blank and the slash make a match depend on normalizing both sides: 'ONE 1111' and
  // 'one-1111' both become ONE1111.
  const typed = { key: 'a', serial: 'ONE 1111', serial2: 'TWO/2222', note: '' }
  const registered = [aSerialUnit({ serial: 'OLD3333' })]
  expect(scannedNumberProblem(code, [typed], registered, ' في هذه الفاتورة')).toBe(problem)
})

it('puts a scanned number into the first row without one, else into a new row', () => {
  // A serial of one blank counts as none, because isFilled trims it.
  const open = { key: 'open', serial: ' ', serial2: '', note: 'مستعمل' }
  const first = withNumber([open], 'ONE1111')
  expect(first).toEqual([{ ...open, serial: 'ONE1111' }])
  expect(withNumber(first, 'TWO2222')).toMatchObject([{ key: 'open' }, { serial: 'TWO2222' }])
})
