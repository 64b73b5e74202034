/*
 * Checks that goods sent out as two products and returned after a merge read as one line, both in
 * the list and in the view of the printed note.
 */
import { renderAsync, screen } from '@testing-library/react-native'

import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { saveSiteIssue } from '@/books/projects/siteIssues'
import { siteIssueSheetView } from '@/core/projects/site/siteIssueSheet'
import { aProject } from '@/core/projects/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { SiteMaterials } from './SiteMaterials'

it('tells what comes back of two products that were merged as one line, in the list and on its note', async () => {
  const villa = aProject({ id: 'villa' })
  // The odd price is chosen with the 2.5 below so that rounding shows: 2.5 × 1_001 is 2_502.5.
  const sand = { name: 'رمل', stock: 10, costPrice: 1_001 }
  await openTestBusiness({
    projects: [villa],
    catalog: [aProduct({ ...sand, id: 'sand' }), aProduct({ ...sand, id: 'twin' })],
  })
  const send = (productId: string) => ({ productId, qty: 2.5 })
  // Has to go out before the merge, so that the issue holds two lines of two different products.
  await saveSiteIssue({ projectId: 'villa', direction: 'out', lines: [send('sand'), send('twin')] })
  await mergeProducts('sand', 'twin')
  // The return names only the product that stays, for the quantity of both: 2.5 + 2.5 = 5.
  const lines = [{ productId: 'sand', qty: 5 }]
  const id = await saveSiteIssue({ projectId: 'villa', direction: 'back', lines })

  await renderAsync(<SiteMaterials project={villa} />)
  expect(screen.getByText('رمل 5')).toBeTruthy()
  // Each half is worth 2_503 once rounded, and together 5_006. Pricing 5 afresh at 1_001 would
  // give 5_005, so the value must come from what went out.
  expect(siteIssueSheetView(id, getData())?.lines).toMatchObject([{ name: 'رمل', qty: 5, value: 5_006 }])
})
