/*
 * Checks when a till action needs a manager's consent, and how a price cut becomes the percentage
 * that is held against a limit. The limits come from approvalLimits with empty settings, so the
 * cases pin its defaults too.
 */
import { approvalLimits, cutPct, needsApproval } from './approvals'

// 2000 instead of 3000 is 1000 / 3000, which times 1000 rounds to 333 and gives 33.3.
it.each([
  { full: 1000, now: 850, pct: 15 },
  { full: 3000, now: 2000, pct: 33.3 },
  { full: 1000, now: 899, pct: 10.1 },
  { full: 1000, now: 1200, pct: 0 },
  { full: 0, now: 5, pct: 0 },
])('$now instead of $full is a cut of $pct %', ({ full, now, pct }) => {
  expect(cutPct(full, now)).toBe(pct)
})

describe('needsApproval', () => {
  const cashier = { limits: approvalLimits({}), role: 'cashier', anyPin: true } as const

  // A figure equal to its limit still passes: 100_000 does, 100_001 does not.
  it.each([
    { kind: 'refund', value: { amount: 100_000 }, needed: false },
    { kind: 'refund', value: { amount: 100_001 }, needed: true },
    { kind: 'shortfall', value: { amount: 20_001 }, needed: true },
    { kind: 'discount', value: { pct: 10, amount: 900_000 }, needed: false },
    { kind: 'price', value: { pct: 10.1 }, needed: true },
    { kind: 'drawer', value: {}, needed: true },
  ] as const)('$kind of $value: $needed', ({ kind, value, needed }) => {
    expect(needsApproval(kind, value, cashier)).toBe(needed)
  })

  it('is never so while nobody has a PIN, for a manager, or where the limit is switched off', () => {
    // The 0 survives the ?? in approvalLimits, and a limit of 0 is never exceeded.
    const off = { ...cashier, limits: approvalLimits({ pos: { discountApprovalPct: 0 } }) }
    expect(needsApproval('drawer', {}, { ...cashier, anyPin: false })).toBe(false)
    expect(needsApproval('drawer', {}, { ...cashier, role: 'manager' })).toBe(false)
    expect(needsApproval('discount', { pct: 100 }, off)).toBe(false)
  })
})
