/*
 * Checks the way from stored terms to typed texts and back, the defaults where nothing is stored,
 * and the message for a draft that can't be accepted.
 */
import { aContract } from '@/core/projects/testing/fixtures'
import { termsDraftOf, termsDraftProblem, termsInputOf } from './fundTermsDraft'

const decimals = 3

it('proposes a tenth where the project had no fund so far, and nothing where its terms were never set', () => {
  expect(termsDraftOf(null, { isFirst: true, decimals })).toMatchObject({ earn: 'pct', feePct: '10' })
  expect(termsDraftOf(null, { decimals })).toMatchObject({ earn: 'none', feePct: '', lowPct: '' })
})

it('gives back the terms that it was filled with', () => {
  // `lowPct: 0` is the delicate one: it has to come back as 0 and not be dropped like a field left
  // empty.
  const terms = { earn: 'both', feePct: 7.5, fee: 1_234_500, feeWhen: 'end', lowPct: 0 } as const
  const stored = aContract({ ...terms, labourOn: 'contractor' })
  expect(termsInputOf(termsDraftOf(stored, { decimals }), stored.id, decimals)).toEqual({
    ...terms,
    projectId: stored.id,
    labourOn: 'contractor',
    materialsOn: 'client',
  })
})

it.each([
  { typed: { earn: 'pct', feePct: '' }, problem: 'اكتب النسبة على المصروفات، مثل 10.' },
  { typed: { earn: 'fee', fee: '٥٠٠', feePct: '500' }, problem: null },
  { typed: { earn: 'price' }, problem: 'اكتب السعر المتفق عليه في ملف المشروع أولًا.' },
  { typed: { lowPct: '١٠١' }, problem: 'نسبة التنبيه لا تزيد على 100%.' },
] as const)('answers $typed with $problem', ({ typed, problem }) => {
  // Each case changes a draft whose `earn` is `none`. The percentage of 500 passes because a fixed
  // fee doesn't use it, and `price` is refused because no contract value is given.
  const draft = { ...termsDraftOf(null, { decimals }), ...typed }
  expect(termsDraftProblem(draft, undefined, decimals)).toBe(problem)
})
