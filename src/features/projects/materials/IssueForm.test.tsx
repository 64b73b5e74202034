/*
 * Walks through sending material to a site in the rendered panel and checks both the list and the
 * stored issue.
 */
import { fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { aProject } from '@/core/projects/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { SiteMaterials } from './SiteMaterials'

// It asks the navigation, and there is none around a single panel.
jest.spyOn(leaving, 'useLeaveQuestion').mockImplementation()

/**
 * Finds a button by its accessible name, so a picker is found by its label together with the value
 * it shows.
 */
const press = (name: string | RegExp) => fireEventAsync.press(screen.getByRole('button', { name }))

it('sends a ton of cement as its twenty bags, and says what it counts', async () => {
  const villa = aProject({ id: 'villa' })
  const cement = aProduct({ name: 'أسمنت', unit: 'كيس', stock: 100, packs: [{ unit: 'طن', per: 20 }] })
  // The packs module has to be on, since the form passes a product's packs to the unit choice only
  // then.
  await openTestBusiness({ settings: { modules: ['packs'] }, projects: [villa], catalog: [cement] })
  await renderAsync(<SiteMaterials project={villa} />)
  await press('صرف مواد')
  await press(/^الصنف:/)
  await press(/^أسمنت/)
  // The label follows the chosen unit: bags at first, tons after the pack is picked.
  expect(screen.getByText('الكمية (كيس)')).toBeTruthy()
  await press('الوحدة: كيس')
  await press('طن (20 كيس)')
  expect(screen.getByText('الكمية (طن)')).toBeTruthy()
  // The input keeps a plain accessible name, so it is found the same way whichever unit its
  // visible label shows.
  await fireEventAsync.changeText(screen.getByLabelText('الكمية'), '1')
  await press('اصرف للموقع')
  await waitFor(() => expect(screen.getByText('أسمنت 20 كيس')).toBeTruthy())
  // One ton at 20 bags each is stored as 20 in the product's own unit, with the pack kept beside
  // it to tell how it was typed.
  expect(getData().siteIssues).toMatchObject([
    { lines: [{ unit: 'كيس', qty: 20, pack: { unit: 'طن', per: 20 } }] },
  ])
})
