import { aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { entryLabel, pairedCreditEntries } from './partyEntry'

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

it('pairs entries only with payments from credit, and never on a missing batch', () => {
  const payments = [
    aPayment({ fromBalance: true, batchId: 'spent' }),
    aPayment({ fromBalance: true }),
    aPayment({ batchId: 'cash' }),
  ]
  const entries = ['spent', 'cash', undefined].map((batchId) => aPartyEntry({ batchId }))
  expect(pairedCreditEntries(payments, entries)).toEqual([entries[0]])
})
