/*
 * Checks who may take a sale back, by varying one sale of today written by the acting user. Each
 * row overrides a few fields and asks mayVoid with the capabilities of a role. The day is passed
 * in, so the results don't depend on the clock.
 */
import { anInvoice } from '@/core/sales/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { isoTime } from '@/core/values/days'
import { mayVoid } from './mayVoid'

const TODAY = '2026-03-10'
/**
 * Month index 2 is March. The parts are local because the day of writing is a local one: east of
 * UTC, 00:30 on the 10th is still the 9th in UTC.
 */
const localTime = (day: number, hour: number) => isoTime(new Date(2026, 2, day, hour, 30))
const HIS_OWN = { date: TODAY, createdBy: 'me', createdAt: localTime(10, 12) }

describe('mayVoid', () => {
  it.each([
    { sale: 'his own of today', role: 'cashier', fields: {}, may: true },
    {
      sale: 'written just after local midnight',
      role: 'cashier',
      fields: { createdAt: localTime(10, 0) },
      may: true,
    },
    { sale: 'without a time of writing', role: 'cashier', fields: { createdAt: undefined }, may: true },
    {
      sale: 'dated today but written yesterday',
      role: 'cashier',
      fields: { createdAt: localTime(9, 23) },
      may: false,
    },
    {
      sale: 'written today but dated yesterday',
      role: 'cashier',
      fields: { date: '2026-03-09' },
      may: false,
    },
    { sale: "another member's", role: 'cashier', fields: { createdBy: 'other' }, may: false },
    {
      sale: "anybody's of any day",
      role: 'manager',
      fields: { createdBy: 'other', date: '2025-01-01' },
      may: true,
    },
    { sale: 'his own of today', role: 'accountant', fields: {}, may: false },
    { sale: 'that is a quote', role: 'manager', fields: { type: 'quote' }, may: false },
  ] as const)('$role, a sale $sale: $may', ({ role, fields, may }) => {
    expect(mayVoid(anInvoice({ ...HIS_OWN, ...fields }), capabilitiesOf(role), 'me', TODAY)).toBe(may)
  })

  it('does not take a sale without an author for that of nobody', () => {
    // Both ids are undefined here and so would compare as equal; the check for a missing actingUid
    // is what refuses.
    const sale = anInvoice({ ...HIS_OWN, createdBy: undefined })
    expect(mayVoid(sale, capabilitiesOf('cashier'), undefined, TODAY)).toBe(false)
  })
})
