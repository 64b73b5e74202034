/** The owner and his partner price goods at the same time, and neither has a line. */
import { PATIENCE_MS } from '@/books/testing/handset'
import { NETWORKS } from '@/books/testing/networks'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'

jest.setTimeout(PATIENCE_MS)

it.each(NETWORKS)('keeps what both phones typed into one list, on $database', async ({ start }) => {
  const network = await start()
  // Written straight to the server before a phone joins, so both start from the same books.
  await network.documents.transact((writer) => {
    writer.set('users/owner/meta/settings', { key: 'app', onboarded: true })
    writer.set('users/owner/catalog/tea', aProduct({ id: 'tea' }))
    writer.set('users/owner/catalog/rice', aProduct({ id: 'rice' }))
    writer.set('users/owner/customers/customer-1', aCustomer())
    writer.set('users/owner/priceLists/list', aPriceList({ id: 'list', prices: { tea: 900, rice: 500 } }))
  })
  const [office, home] = [network.addPhone('owner'), network.addPhone('owner')]
  // Each phone opens the books while it has a line: pricing looks up the product and the customer,
  // and offline it has what was loaded.
  for (const phone of [office, home]) {
    await phone.open('owner')
    await phone.goOffline()
  }

  // A row without a price clears the 900 for tea.
  await office.setListPrices('list', [{ productId: 'tea' }])
  await office.setSpecialPrices('customer-1', [{ productId: 'tea', price: 800 }])
  await home.setListPrices('list', [{ productId: 'rice', pack: 'كيس', price: 4_000 }])
  // His list is new on this phone too, and takes the same id as on the other one. The write must
  // not carry an empty map of unit prices, or it would erase the 800 for tea on arrival.
  await home.setSpecialPrices('customer-1', [{ productId: 'rice', pack: 'كيس', price: 3_000 }])
  await home.setSpecialPrices('customer-1', [{ productId: 'rice', price: 400 }])
  // The office sends first, so the writes from home land on top of its prices.
  for (const phone of [office, home]) await phone.sendAll()

  const stored = await network.documents.read((reader) => reader.list('users/owner/priceLists'))
  // Exactly two documents may be there: a third would mean that each phone had made its own list
  // for the customer.
  expect(stored.map(({ data }) => data)).toMatchObject([
    { id: 'list', prices: { rice: 500 }, packPrices: { rice: { كيس: 4_000 } } },
    { kind: 'customer', customerId: 'customer-1', prices: { tea: 800, rice: 400 } },
  ])
  // The match above tolerates extra fields, so a price for tea that came back would slip through
  // it.
  expect(stored[0]?.data).not.toHaveProperty('prices.tea')
  await network.stop()
})
