/*
 * Checks pricing by the square metre, from the mode a project falls in to the totals of its
 * documents and the wording of the next claim. The area done links these steps: the totals yield
 * it, and a new claim is measured, named and warned about from it. Money is counted in
 * thousandths, so a rate of 12,500 reads as 12.5.
 */
import { aProject } from '@/core/projects/testing/fixtures'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import {
  areaClaimItem,
  areaClaimWarning,
  areaFigures,
  areaSummaryLine,
  claimArea,
  contractMode,
  formatArea,
  isAreaContract,
} from './areaContract'

const area = { total: 420, rate: 12_500 }

// A total of 0 keeps the project in area mode but gives it no usable terms, so it can't be billed
// by area. Client funding wins over an area.
it.each([
  { project: { area }, mode: 'area', isBilledByArea: true },
  { project: { area: { ...area, total: 0 } }, mode: 'area', isBilledByArea: false },
  { project: { area, funding: 'client' }, mode: 'client', isBilledByArea: false },
  { project: undefined, mode: 'fixed', isBilledByArea: false },
] as const)('takes $project as $mode', ({ project, mode, isBilledByArea }) => {
  expect([contractMode(project), isAreaContract(project)]).toEqual([mode, isBilledByArea])
})

it('adds up the area lines of sales, less those of returns', () => {
  const projectId = 'project-1'
  const metres = (qty: number) => anInvoiceLine({ qty, unitPrice: 12_500, area: true })
  const figures = areaFigures(aProject({ area }), [
    anInvoice({ id: 'return', projectId, type: 'return', date: '2024-06-01', items: [metres(2)] }),
    anInvoice({ id: 'sale', projectId, items: [metres(10), metres(5.5), anInvoiceLine()] }),
    anInvoice({ id: 'quote', projectId, type: 'quote', items: [metres(99)] }),
    anInvoice({ id: 'elsewhere', items: [metres(99)] }),
  ])
  // 15.5 sold less 2 returned is 13.5 done, which leaves 420 - 13.5 = 406.5. The return is passed
  // in first, so the order of the claims comes from the sort by date.
  expect(figures).toMatchObject({
    left: 406.5,
    leftValue: 5_081_250,
    claims: [
      { invoiceId: 'sale', area: 15.5 },
      { invoiceId: 'return', area: -2, amount: -25_000 },
    ],
  })
  expect(figures && areaSummaryLine(figures)).toBe('المنجز 13.5 م² من 420 م² (3.2%) · فُوتر 168.75 من 5,250')
})

it.each([
  { typed: { area: 7.0004, toDate: 120 }, claimed: 7 },
  { typed: { area: 0, toDate: 120 }, claimed: 20 },
  { typed: { toDate: 100.0004 }, claimed: null },
  { typed: {}, claimed: null },
])('claims $claimed for $typed after 100', ({ typed, claimed }) => {
  expect(claimArea(typed, { done: 100 })).toBe(claimed)
})

it('says on the line from where to where', () => {
  expect(areaClaimItem(100, { done: 1234.5, rate: 12_500 }, ' ').name).toBe(
    'أعمال منجزة بالمتر المربع (من 1,234.5 إلى 1,334.5 م²)',
  )
  // Halves round up, not away from zero, so -2.125 becomes -2.12.
  expect([2.125, -2.125].map(formatArea)).toEqual(['2.13 م²', '-2.12 م²'])
})

// In floating point 0.1 + 0.2 is slightly more than 0.3; without the tolerance this claim would
// warn at the exact total.
it('warns past the contracted area, not at it', () => {
  expect(areaClaimWarning(0.2, { done: 0.1, total: 0.3 })).toBeNull()
  expect(areaClaimWarning(21, { done: 400, total: 420 })).toBe(
    'المنجز يصبح 421 م²، أكثر من المساحة المتعاقد عليها (420 م²).',
  )
})
