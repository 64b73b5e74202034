/*
 * Checks that saving a contract replaces the agreed terms and spares the other fields of the same
 * row, and that terms out of range are refused before a row exists.
 */
import { aContract } from '@/core/projects/testing/fixtures'
import { storedRow } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { saveContract } from './contract'

const [projectId, createdAt] = ['villa', '2024-01-01T08:00:00.000Z']
const beside = { id: projectId, createdAt, earn: 'pct', budget: { labour: 20_000 } } as const
const stored = () => storedRow('contracts', projectId)

it('replaces the terms as a whole, and leaves the budget and the terms of the fund beside them', async () => {
  await openTestBusiness({ contracts: [aContract({ ...beside, retentionPct: 5, advance: { pct: 10 } })] })
  // The advance is given both ways, and the amount wins over the percent. A recovery of 0 is kept
  // as a term, unlike a retention of 0.
  await saveContract({ projectId, retentionPct: 10, advance: { amount: 7_000, pct: 10 }, recoveryPct: 0 })
  await writesAnswered()
  expect(stored()).toMatchObject({ ...beside, retentionPct: 10, recoveryPct: 0 })
  expect(stored()?.advance).toEqual({ amount: 7_000 })

  // Zeros and the missing recoveryPct must remove the fields themselves, not store them empty.
  await saveContract({ projectId, retentionPct: 0, advance: { amount: 0, pct: 0 } })
  await writesAnswered()
  expect(stored()).toMatchObject(beside)
  for (const term of ['retentionPct', 'advance', 'recoveryPct']) expect(stored()).not.toHaveProperty(term)
})

// The first case breaks two rules, and the retention is reported first.
it.each([
  [{ retentionPct: 101, recoveryPct: -1 }, 'النسبة المحجوزة لا تزيد على 100%.'],
  [{ recoveryPct: Number.NaN }, 'اكتب نسبة الاسترداد بالأرقام.'],
  [{ advance: { pct: 130 } }, 'نسبة الدفعة المقدمة لا تزيد على 100%.'],
])('refuses %j before it writes', async (terms, sentence) => {
  await openTestBusiness()
  await expect(saveContract({ projectId, ...terms })).rejects.toThrow(sentence)
  expect(stored()).toBeUndefined()
})
