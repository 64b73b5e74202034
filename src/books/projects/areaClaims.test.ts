/*
 * Saves claims by the square metre and checks that each starts where the area claimed so far ends.
 * The running area is worked out from the invoices, so a repeated save must add nothing and a
 * return must lower it.
 */
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { aProject } from '@/core/projects/testing/fixtures'
import { anInvoice } from '@/core/sales/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { currentArea, saveAreaClaim } from './areaClaims'

const project = aProject({ area: { total: 100, rate: 50_000 } })

it('claims the area done since the last claim, and counts on from there', async () => {
  await openTestBusiness({ projects: [project] })
  await saveAreaClaim({ project, area: 40, retentionPct: 10 })
  const id = await saveAreaClaim({ project, area: 12.346, work: ' تشطيب ', claimId: 'from-the-form' })
  // The same claim id again, as from a second press: no third invoice follows.
  await saveAreaClaim({ project, area: 12.346, claimId: 'from-the-form' })

  expect(getData().invoices).toHaveLength(2)
  // The range in the name is rounded, 40 + 12.346 to 52.35, but the quantity keeps its three
  // decimals.
  expect(storedRow('invoices', id)?.items).toMatchObject([
    { name: 'تشطيب (من 40 إلى 52.35 م²)', qty: 12.346, unitPrice: 50_000, unit: 'م²', area: true },
  ])
  // 52.346 metres at 50,000 each.
  expect(currentArea(project)).toMatchObject({ done: 52.346, doneValue: 2_617_300 })

  // Taking back 2.346 leaves 52.346 - 2.346 = 50.
  await createCustomerReturn(anInvoice(), { allocations: [{ invoiceId: id, lineIndex: 0, qty: 2.346 }] })
  expect(currentArea(project)?.done).toBe(50)
})

// The tax is checked last, so the first two rows meet their own refusal although the business
// charges tax.
it.each([
  [{ project: aProject() }, 'هذا المشروع ليس بالمتر.'],
  [{ area: 0 }, 'اكتب المساحة المنجزة بالمتر المربع.'],
  [{}, 'لا يمكن كتابة المستخلص مع الضريبة حاليًا.'],
])('refuses %j where the business charges tax', async (fields, sentence) => {
  await openTestBusiness({ projects: [project], settings: { defaultTaxRate: 5 } })
  await expect(saveAreaClaim({ project, area: 10, ...fields })).rejects.toThrow(sentence)
  expect(getData().invoices).toEqual([])
})
