/*
 * Checks the price sheet against a test business: what it saves, how it labels the unit and its
 * packs, and which price it suggests in an empty field. Two tests draw the sheet alone with a list
 * handed to it, and the last goes through the whole editor to compare the row with the field.
 * Amounts are stored in thousandths here, so 8_000 is written as 8.
 */
import { act, fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { aProduct } from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { PriceListEditor } from './PriceListEditor'
import { PriceSheet } from './PriceSheet'

it('writes the price that was typed, and leaves the one that another phone has changed meanwhile', async () => {
  // The rice has a price for its unit but none for the sack of 10, so one field opens filled and
  // the other empty.
  const rice = aProduct({ id: 'rice', name: 'أرز', packs: [{ unit: 'كيس', per: 10 }] })
  const list = aPriceList({ id: 'list', prices: { rice: 900 } })
  await openTestBusiness({ catalog: [rice], priceLists: [list] })
  await renderAsync(<PriceSheet list={list} product={rice} onClose={jest.fn()} />)
  // Changes only the store. The sheet keeps the list it was given, with 900 in it, as it would if
  // another phone saved 950 while it stood open.
  await act(() => seed({ priceLists: [{ ...list, prices: { rice: 950 } }] }))

  // Typed with an Arabic digit, which has to be read as 8.
  await fireEventAsync.changeText(screen.getByLabelText(/^سعر كيس/), '٨')
  await fireEventAsync.press(screen.getByRole('button', { name: 'حفظ السعر' }))
  // The sack gets its 8_000 and the unit keeps 950. Had the untouched field been sent too, it
  // would have put 900 back.
  await waitFor(() =>
    expect(getData().priceLists).toMatchObject([
      { prices: { rice: 950 }, packPrices: { rice: { كيس: 8_000 } } },
    ]),
  )
})

it('says whether a price is that of the carton or of the can, and what the can costs without its own', async () => {
  // The can is a pack smaller than the unit: 24 make a carton, so a carton at 24_000 puts the can
  // at 1_000, shown as 1.
  const packs = [{ unit: 'حبة', per: 1 / 24 }]
  const cola = aProduct({ unit: 'كرتونة', salePrice: 24_000, packs })
  const list = aPriceList({ name: 'جملة' })
  await openTestBusiness({ catalog: [cola], priceLists: [list] })
  await renderAsync(<PriceSheet list={list} product={cola} onClose={jest.fn()} />)
  expect(screen.getByText('سعر البيع 24 د.ل / كرتونة')).toBeOnTheScreen()
  expect(screen.getByLabelText('السعر في «جملة» (كرتونة)')).toBeOnTheScreen()
  expect(screen.getByLabelText('سعر حبة')).toHaveProp('placeholder', '1')

  // The can follows the carton price while it is being typed, before any save: 30_000 / 24 is
  // 1_250, shown as 1.25.
  await fireEventAsync.changeText(screen.getByLabelText('السعر في «جملة» (كرتونة)'), '30')
  expect(screen.getByLabelText('سعر حبة')).toHaveProp('placeholder', '1.25')
})

it('shows the wholesale price that a sale would take, on the list and in an empty field', async () => {
  // The two prices differ and the list has none, so an 8 can only come from the wholesale price
  // and not from the sale price of 10.
  const oil = aProduct({ name: 'زيت', salePrice: 10_000, wholesalePrice: 8_000 })
  const list = aPriceList({ name: 'جملة', prices: {} })
  await openTestBusiness({ settings: { wholesalePrices: true }, catalog: [oil], priceLists: [list] })
  await renderAsync(<PriceListEditor address={list.id} />)
  const row = await screen.findByRole('button', { name: 'زيت' })
  // The end of the pattern is fixed, so the words for the wholesale price must be the last thing
  // in the row.
  expect(row).toHaveTextContent(/8.*سعر الجملة$/)

  await fireEventAsync.press(row)
  expect(screen.getByLabelText('السعر في «جملة»')).toHaveProp('placeholder', '8')
})
