/*
 * Checks how a party's entries are told apart: by label, by whether the money met a debt, and by
 * the payments they pair with. The debt cases turn on order, because what is owed is a running sum
 * over the entries. The fixtures fill in whatever a case does not name.
 */
import { aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { debtPayments, entryLabel, pairedCreditEntries } from './partyEntry'

// The supplier's last row bears the refund note too and still reads as a payment: the side is
// looked at before the note, and the note before the sign.
it.each([
  { fields: { party: 'supplier', kind: 'opening' }, label: 'رصيد سابق' },
  { fields: { party: 'supplier', kind: 'bill', returnId: 'r' }, label: 'راجع للمورّد' },
  { fields: { party: 'supplier', kind: 'fx' }, label: 'فرق صرف' },
  { fields: { party: 'supplier', note: 'ردّ رصيد نقدًا' }, label: 'سداد' },
  { fields: { amount: 5, note: 'ردّ رصيد نقدًا' }, label: 'ردّ رصيد نقدًا' },
  { fields: { amount: 5 }, label: 'خصم من الرصيد' },
  { fields: { amount: -5 }, label: 'دفعة مقدّمة' },
] as const)('labels an entry "$label"', ({ fields, label }) => {
  expect(entryLabel(aPartyEntry(fields))).toBe(label)
})

it('tells money that paid an old debt from an advance', () => {
  const entries = [
    aPartyEntry({ id: 'part of it', amount: -60, date: '2024-05-02' }),
    aPartyEntry({ id: 'the rest and more', amount: -60, date: '2024-05-03' }),
    aPartyEntry({ id: 'advance', amount: -5, date: '2024-05-04' }),
    // Known only later, and still the older debt.
    aPartyEntry({ id: 'opening', kind: 'opening', amount: 100, date: '2024-05-09' }),
  ]
  // The opening balance counts first whatever its date, so the debt runs 100, 40, -20: the second
  // 60 still meets 40, and the last 5 meets none.
  expect([...debtPayments(entries)]).toEqual(['part of it', 'the rest and more'])
  expect(entryLabel(aPartyEntry({ amount: -60 }), true)).toBe('تسديد على الحساب')
})

it('still calls money an advance that pays an older sale which is typed later', () => {
  // The moment of writing outranks the day in the sort, so the 60 is reached while nothing is
  // owed, though the 40 bears the earlier day.
  const [eight, nine] = ['08', '09'].map((hour) => `2024-05-02T${hour}:00:00.000Z`)
  const entries = [
    aPartyEntry({ id: 'advance', amount: -60, date: '2024-05-02', createdAt: eight }),
    aPartyEntry({ id: 'spent', amount: 40, date: '2024-05-01', createdAt: nine }),
  ]
  expect([...debtPayments(entries)]).toEqual([])
})

it('pairs entries only with payments from credit, and never on a missing batch', () => {
  const payments = [
    aPayment({ fromBalance: true, batchId: 'spent' }),
    aPayment({ fromBalance: true }),
    aPayment({ batchId: 'cash' }),
  ]
  // Were a missing batch id put in the set, the last entry would match the second payment.
  const entries = ['spent', 'cash', undefined].map((batchId) => aPartyEntry({ batchId }))
  expect(pairedCreditEntries(payments, entries)).toEqual([entries[0]])
})
